import { AlbumStore } from '../sandbox/features/photo-book/albums.ts';
import { expect, test as base } from './fixtures';

/** Calls the server with the demo employee signed in. */
const test = base.extend<{ call: (path: string, body?: object) => Promise<Response> }>({
  call: async ({ sandbox }, use) => {
    const authorization = `Bearer ${sandbox.sessions.createSession(sandbox.company.people[0])}`;
    await use((path, body) =>
      fetch(`${sandbox.url}/api${path}`, {
        method: body ? 'POST' : 'GET',
        ...(body instanceof FormData
          ? { headers: { authorization }, body }
          : {
              headers: { authorization, 'content-type': 'application/json' },
              body: body && JSON.stringify(body),
            }),
      }),
    );
  },
});

test('the sandbox rejects invalid comments and returns an error message', async ({ call }) => {
  for (const body of [{ id: 34, text: 5 }, { id: '34', text: 'Oi' }, { text: 'Oi' }, []]) {
    const response = await call('/nuvra/comment', body);
    expect(response.status).toBe(400);
    expect(await response.text()).toContain('Pedido inválido');
  }
  expect((await call('/nuvra/timeline?pageNumber=0&pageSize=50')).status).toBe(200);
});

test('saving an album changes neither its author nor its pictures', async ({ call, sandbox }) => {
  sandbox.company.people[0].operations.push('MANAGER_PHOTOBOOK');
  const album = sandbox.get(AlbumStore).getAlbum(2);
  const { authorId, pictures } = album;
  const texts = { title: 'Arraial', location: 'Matriz', description: '' };
  await call('/photoBook/', { ...texts, id: 2, authorId: 1, pictures: [] });
  expect(album).toEqual({ ...album, ...texts, authorId, pictures });
});

test("a user can't attach a file that another user has uploaded", async ({ call, sandbox }) => {
  const [, bruno] = sandbox.company.people;
  const content = Buffer.from('Salários');
  const { id } = sandbox.files.storeFile({ name: 'folha.txt', type: 'text/plain', content, owner: bruno });
  const task = { title: 'Ler', description: 'Já!', priorityString: 'Normal', limitDate: '2099-01-01' };
  for (const [path, body] of [
    ['/chat/post', { chatId: 1, content: 'Olha', attachment: { id } }],
    ['/task/', { ...task, id: 0, assignedTo: { id: 1 }, viewers: [], attachedDocs: [{ id }] }],
  ] as const)
    expect(await (await call(path, body)).text(), path).toContain('Arquivo desconhecido');
});

test('an uploaded HTML file is downloaded instead of displayed', async ({ call }) => {
  const form = new FormData();
  form.set('file', new Blob(['<script>alert(1)</script>'], { type: 'text/html' }), 'page.html');
  const { id, url } = (await (await call('/storage/uploadFile', form)).json()) as { id: number; url: string };
  expect((await fetch(url)).headers.get('content-disposition')).toBe('attachment');
  const next = (await (await call('/storage/uploadFile', form)).json()) as { id: number };
  expect(Math.abs(next.id - id)).toBeGreaterThan(1);
});

test('the search finds colleagues by first and last name in any order', ({ sandbox }) => {
  const { company } = sandbox;
  const person = company.people.find(({ fullName }) => /^JOSÉ .* SILVEIRA$/.test(fullName))!;
  for (const text of ['silveira jose', 'JOSÉ silv', person.externalCode, ` ${person.department}`])
    expect(company.searchPeople(text)).toContain(person);
  expect(company.searchPeople('financas')).not.toHaveLength(0);
});

test("a file can't be opened without a valid signature in its address", async ({ call, sandbox }) => {
  const fetchPhotoUrl = async () =>
    ((await (await call('/directory/5')).json()) as { photoS3: string }).photoS3;
  sandbox.company.findPerson(5)!.photo = '/media/nuvra/serra-720.jpg';
  const [firstUrl, secondUrl] = [await fetchPhotoUrl(), await fetchPhotoUrl()];
  expect(secondUrl).not.toBe(firstUrl);
  const fetchStatus = async (address: string) => (await fetch(address)).status;
  expect(await fetchStatus(firstUrl)).toBe(200);
  expect(await fetchStatus(secondUrl)).toBe(200);
  expect(await fetchStatus(firstUrl.split('?')[0])).toBe(403);
  expect(await fetchStatus(firstUrl.replace('serra', 'equipe'))).toBe(403);
  const [path] = firstUrl.split('?');
  expect(await fetchStatus(sandbox.responses.addSignatureToUrl(path, Date.now() - 3_600_000))).toBe(403);
});

test('the sandbox leaves out empty fields in one response and returns null or an empty text in the next', async ({
  call,
  sandbox,
}) => {
  sandbox.company.findPerson(5)!.jobTitle = '';
  const receivedValues = new Set<unknown>();
  for (let i = 0; i < 3; i++) {
    const person = (await (await call('/directory/5')).json()) as object;
    receivedValues.add('jobTitle' in person ? person.jobTitle : 'missing');
  }
  expect(receivedValues).toEqual(new Set(['missing', null, '']));
});
