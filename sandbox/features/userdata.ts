/*
 * Signs people in, describes the signed-in user to the app and links push tokens with users. Login
 * checks credentials and returns a token from sessions; the sandbox tool creates its session from
 * a username alone. The push tokens are held in world.live, outside this feature.
 */
import Type from 'typebox';
import type { BasicOperation } from '../../src/records/records.ts';
import { type Feature, HttpError } from '../feature.ts';
import { createMenu } from '../pods.ts';

const Credentials = Type.Object({
  username: Type.String(),
  password: Type.String(),
  tennant: Type.Union([Type.Integer(), Type.String()]),
});
const DeviceParams = Type.Object({ deviceToken: Type.String() });

export const feature: Feature = {
  calls: (api, world) => {
    const { company, sessions, notices } = world;
    const { userIdsByPushToken } = world.live;

    api.get('/userdata/checkToken', () => ({ valid: true }));

    api.post('/userdata/login', { config: { open: true }, schema: { body: Credentials } }, ({ body }) => {
      const name = body.username.trim().toLowerCase();
      const person = company.people.find(
        ({ username, email, cpf, externalCode }) =>
          name !== '' && [username, email.toLowerCase(), cpf, externalCode].includes(name),
      );
      // The app may send the tenant as a number or as text, so both sides are compared as strings:
      // 7 and "7" match.
      if (String(body.tennant) !== String(company.configuration.tenantId))
        throw new HttpError(401, 'Empresa desconhecida');
      // An unknown name leaves person undefined, which also differs from the password, so it gets
      // the same 403 as a wrong password. An inactive account gets its own message only after the
      // correct password.
      if (person?.password !== body.password) throw new HttpError(403, 'Usuário ou senha incorretos');
      if (!person?.active) throw new HttpError(401, 'Usuário inativo.');
      return { token: sessions.createSession(person) };
    });

    api.get('/userdata/loggedUserMobile', ({ user }) => company.toLoggedUserTO(user));
    api.get('/userdata/menuMobile', ({ user }) =>
      createMenu(world, user).map(({ title, podTOs }) => ({
        title,
        podTOs: notices.addUnreadCountsToMenu(user, podTOs),
      })),
    );

    api.get(
      '/userdata/permission/manager',
      {
        schema: { querystring: Type.Object({ basicOperation: Type.Unsafe<BasicOperation>(Type.String()) }) },
      },
      ({ user, query }) => String(company.hasPermission(user, query.basicOperation)),
    );

    api.post('/userdata/updateUserDeviceId', { schema: { body: DeviceParams } }, ({ user, body }) => {
      // The token is the key, so a device that another user registers moves to that user, while
      // one user can have several devices.
      userIdsByPushToken.set(body.deviceToken, user.id);
      return 'OK';
    });
    api.delete(
      '/userdata/deleteUserDeviceId',
      { schema: { querystring: DeviceParams } },
      ({ user, query }) => {
        // If somebody else has registered the device in the meantime, their entry stays. The
        // answer is OK either way.
        if (userIdsByPushToken.get(query.deviceToken) === user.id)
          userIdsByPushToken.delete(query.deviceToken);
        return 'OK';
      },
    );
  },

  /** Signs in the user named in the address and opens the app, for example "/sandbox/as/ana.souza?to=/directory". */
  tools: (server, { company, sessions }) => {
    const path = Type.Object({ username: Type.String() });
    server.get('/sandbox/as/:username', { schema: { params: path } }, ({ params }, reply) => {
      const token = sessions.createSession(company.getPersonByUsername(params.username));
      // The page moves on only after the IndexedDB transaction completes, so the app finds the
      // token in both stores when it opens. The items store has no key path, which is why put
      // receives the key 'jwt' separately.
      return reply.type('text/html').send(`<!doctype html><script type="module">
        // The same keys and values that the app stores when somebody signs in.
        localStorage.setItem('cacheInDoubt', 'true');
        localStorage.setItem('signedInAt', Date.now());
        localStorage.setItem('jwt', '${token}');
        const opening = indexedDB.open('myapp', 1);
        opening.onupgradeneeded = () => opening.result.createObjectStore('items');
        opening.onsuccess = () => {
          const saving = opening.result.transaction('items', 'readwrite');
          saving.objectStore('items').put('${token}', 'jwt');
          saving.oncomplete = () => {
            opening.result.close();
            location.replace(location.origin + (new URLSearchParams(location.search).get('to') ?? '/'));
          };
        };
      </script>`);
    });
  },
};
