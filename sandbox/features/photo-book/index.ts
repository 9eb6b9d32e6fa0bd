import Type from 'typebox';
import { createComment, NewComment, removeComment } from '../../comments.ts';
import type { Feature } from '../../feature.ts';
import { ReadLog } from '../../read-log.ts';
import { richText } from '../../rich-text.ts';
import { ById, Id, page, Part } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { Albums } from './albums.ts';

const List = Type.Object(Part('first', 'pagesize'));
const SavedAlbum = Type.Object({
  id: Type.Optional(Id),
  title: Type.String({ minLength: 1, maxLength: 500 }),
  location: Type.String({ minLength: 1 }),
  description: Type.String(),
});
/** If the page was opened by a link, the app sends the album's id as text. */
const NewPicture = Type.Object({
  picture: Id,
  photoBook: Type.Union([Id, Type.String({ pattern: '^\\d+$' })]),
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files, live } = world;
    const albums = world.get(Albums);
    const readings = world.get(ReadLog);
    const isManager = (user: Person) => company.isManager(user, 'MANAGER_PHOTOBOOK');
    const manage = (user: Person) => company.requireManager(user, 'MANAGER_PHOTOBOOK');

    api.get('/photoBook/list', { schema: { querystring: List } }, ({ user, query }) =>
      page(albums.all, query).map((album) => albums.rowTO(album, user)),
    );

    api.get('/photoBook/:id', { schema: { params: ById } }, ({ user, params }) => {
      const album = albums.find(params.id);
      if (!readings.has('PhotoBook', album.id, user.id)) readings.add('PhotoBook', album.id, user.id);
      return albums.photoBookTO(album, user);
    });

    api.post('/photoBook/', { schema: { body: SavedAlbum } }, ({ user, body: { id, ...texts } }) => {
      manage(user);
      const album = id ? Object.assign(albums.find(id), texts) : albums.add(user.id, texts);
      return albums.photoBookTO(album, user);
    });

    api.delete('/photoBook/:id', { schema: { params: ById } }, ({ user, params }) => {
      manage(user);
      albums.remove(albums.find(params.id));
      return {};
    });

    api.post('/storage/upload/photoBook', async (request) => {
      manage(request.user);
      return files.receive(request, /^image\//);
    });

    api.post('/photoBook/picture/', { schema: { body: NewPicture } }, ({ user, body }) => {
      manage(user);
      const { url } = files.findOwn(body.picture, user);
      return albums.pictureTO(albums.addPicture(albums.find(Number(body.photoBook)), url));
    });

    api.delete('/photoBook/picture/:id', { schema: { params: ById } }, ({ user, params }) => {
      manage(user);
      const { album, picture } = albums.picture(params.id);
      album.pictures.splice(album.pictures.indexOf(picture), 1);
      return {};
    });

    // In this call, the id is that of a picture.
    api.get('/photoBook/:id/comments', { schema: { params: ById } }, ({ params }) =>
      albums.commentTOs(albums.picture(params.id).picture),
    );

    api.post('/photoBook/comment/', { schema: { body: NewComment } }, ({ user, body }) => {
      const { album, picture } = albums.picture(body.id);
      picture.comments.push(createComment(user.id, body.text));
      const author = company.findPerson(album.authorId);
      if (author && author !== user) {
        const label = `comentou uma foto do álbum <b>${richText(company, album.title)}</b>`;
        live.notify(author, 'photobookPicture', {
          from: user,
          resourceId: picture.id,
          parentId: album.id,
          label,
        });
      }
      return albums.commentTOs(picture)[0];
    });

    api.delete('/photoBook/comment/:id', { schema: { params: ById } }, ({ user, params }) => {
      removeComment(albums.commentsWith(params.id), params.id, user, isManager(user));
      return {};
    });
  },

  pods: [
    {
      group: 'Comunicação',
      place: 4,
      podType: 'photoBook',
      podTypeForMobile: 'PhotoBook',
      title: 'Álbuns de Fotos',
      icon: 'fa-images',
      unread: (person, world) => {
        const albums = world.get(Albums);
        return albums.all.filter((album) => albums.isNewFor(album, person)).length;
      },
    },
  ],

  notices: {
    photobookPicture: {
      has: (id, _person, world) => world.get(Albums).hasPicture(id),
      example: (_person, world) => {
        for (const { id, title, pictures } of world.get(Albums).all) {
          const picture = pictures.find(({ comments }) => comments.length);
          if (!picture) continue;
          return {
            from: world.company.findPerson(picture.comments[0].authorId),
            resourceId: picture.id,
            parentId: id,
            label: `comentou uma foto do álbum <b>${richText(world.company, title)}</b>`,
          };
        }
        return undefined;
      },
    },
  },
};
