import { expect, it } from 'vitest';
import { normalizeChatPost } from '../../../records/chat-records';
import { mergeDisplayedAndReceivedPosts } from './merge-posts';

const posts = (...ids: number[]) => ids.map((id) => normalizeChatPost({ id, createdOn: id * 1000 }));

it.each<[string, number[], number[], number[]]>([
  ['loading newer messages', [1, 2], [2, 3], [1, 2, 3]],
  ['loading older messages', [3, 4], [1, 2, 3], [1, 2, 3, 4]],
  ['a late message from the websocket', [1, 3], [2], [1, 2, 3]],
])(
  'the conversation contains each message once, oldest first, after %s',
  (_case, shown, arrived, expected) => {
    expect(mergeDisplayedAndReceivedPosts(posts(...shown), posts(...arrived)).map(({ id }) => id)).toEqual(
      expected,
    );
  },
);
