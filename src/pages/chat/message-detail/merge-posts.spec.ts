import { expect, it } from 'vitest';
import { readChatPost } from '../../../records/chat-records';
import type { ChatPostTO } from '../../../records/records';
import { mergePosts, type ThreadPost } from './merge-posts';

const theirs = (id: number, fields: Partial<ChatPostTO> = {}) =>
  readChatPost({ id, createdOn: id * 1000, content: `Mensagem ${id}`, ...fields });
const mine = (id: number, content: string, fields: Partial<ChatPostTO> = {}) =>
  theirs(id, { content, myPost: true, ...fields });
const sent = (key: number, content: string, fields: Partial<ChatPostTO> = {}): ThreadPost => ({
  ...mine(0, content, { createdOn: 1, ...fields }),
  key,
  after: { id: 0, createdOn: 0 },
});
const thread = (...posts: (ChatPostTO | ThreadPost)[]): ThreadPost[] =>
  posts.map((post) => ({ key: post.id, ...post }));

/** Ids, and for what is still on its way its key. */
const order = (posts: ThreadPost[]) => posts.map(({ id, key }) => id || key);

it.each<[string, ThreadPost[], ChatPostTO[], number[]]>([
  ['a newer page that overlaps', thread(theirs(1), theirs(2)), [theirs(2), theirs(3)], [1, 2, 3]],
  [
    'an older page that overlaps',
    thread(theirs(3), theirs(4)),
    [theirs(1), theirs(2), theirs(3)],
    [1, 2, 3, 4],
  ],
  ['a late live message', thread(theirs(1), theirs(3)), [theirs(2)], [1, 2, 3]],
  [
    "somebody else's message while one's own is on its way",
    thread(theirs(1), sent(-1, 'Oi')),
    [theirs(2, { content: 'Oi' })],
    [1, 2, -1],
  ],
  ["one's own copies, the second first", thread(sent(-1, 'a'), sent(-2, 'b')), [mine(2, 'b')], [2, -1]],
  ['two equal messages, one copy', thread(sent(-1, 'ok'), sent(-2, 'ok')), [mine(5, 'ok')], [5, -2]],
  [
    'a copy that the server has marked up',
    thread(sent(-1, 'a &lt; b<br>c')),
    [mine(1, '<p>a &lt; b</p> c')],
    [1],
  ],
  [
    'a copy in which the server names the mentioned',
    thread(sent(-1, '@carla.mendes viu?')),
    [mine(1, '<span class="directory-mention 3">Carla Mendes</span> viu?')],
    [1],
  ],
  [
    'an old message with the same words',
    thread(theirs(7), { ...sent(-1, 'Bom dia'), after: theirs(7) }),
    [mine(3, 'Bom dia')],
    [3, 7, -1],
  ],
  [
    'a picture, told from another one',
    thread(sent(-1, '', { attachment: { id: 8 } }), sent(-2, '', { attachment: { id: 9 } })),
    [mine(4, '', { attachment: { id: 9 } })],
    [4, -1],
  ],
])('keeps each message once and in its order: %s', (_case, shown, arrived, expected) => {
  expect(order(mergePosts(shown, arrived))).toEqual(expected);
  expect(order(mergePosts(mergePosts(shown, arrived), arrived))).toEqual(expected);
});

it('leaves the row where it is when the copy comes', () => {
  const shown = thread(theirs(1), sent(-1, 'Oi'));
  const [, second] = mergePosts(shown, [theirs(1), mine(2, 'Oi')]);
  expect(second).toMatchObject({ id: 2, key: -1 });
});
