/*
 * Connects the photo albums to the sandbox: the endpoints, the menu entry with its unread count,
 * and the notification about a new comment. Reading and commenting are open to every user, while
 * changes to albums and pictures first require the permission MANAGER_PHOTOBOOK. A new picture
 * takes two calls: the upload stores the file, and a second call adds it to an album by the file's
 * id. The data lives in AlbumStore and the readings in ReadLog, both obtained from the world.
 */
import Type from 'typebox';
import { createComment, NewCommentSchema, removeComment } from '../../comments.ts';
import type { Feature } from '../../feature.ts';
import { ReadLog } from '../../read-log.ts';
import { toRichText } from '../../rich-text.ts';
import { getPage, Id, IdParams, PageQuery } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { AlbumStore } from './albums.ts';

const ListQuery = Type.Object(PageQuery('first', 'pagesize'));
const SavedAlbumBody = Type.Object({
  id: Type.Optional(Id),
  title: Type.String({ minLength: 1, maxLength: 500 }),
  location: Type.String({ minLength: 1 }),
  description: Type.String(),
});
/** If the page was opened by a link, the app sends the album's id as text. */
const NewPictureBody = Type.Object({
  picture: Id,
  photoBook: Type.Union([Id, Type.String({ pattern: '^\\d+$' })]),
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files, live } = world;
    const albums = world.get(AlbumStore);
    const readings = world.get(ReadLog);
    // Answers with a boolean, for cases where others may act too. requireManager below is for
    // calls that must stop without the permission.
    const isManager = (user: Person) => company.hasPermission(user, 'MANAGER_PHOTOBOOK');
    const requireManager = (user: Person) => company.requirePermission(user, 'MANAGER_PHOTOBOOK');

    // The page is cut out before the conversion, so thumbnails are collected only for the albums
    // on it.
    api.get('/photoBook/list', { schema: { querystring: ListQuery } }, ({ user, query }) =>
      getPage(albums.all, query).map((album) => albums.toAlbumListRowTO(album, user)),
    );

    api.get('/photoBook/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      const album = albums.getAlbum(params.id);
      // The reading is entered before the album is converted, so that the answer already takes
      // this visit into account. The check keeps repeated visits from adding further entries for
      // the same person.
      if (!readings.hasPersonRead('PhotoBook', album.id, user.id))
        readings.addReaderOfContent('PhotoBook', album.id, user.id);
      return albums.toPhotoBookTO(album, user);
    });

    api.post('/photoBook/', { schema: { body: SavedAlbumBody } }, ({ user, body: { id, ...texts } }) => {
      requireManager(user);
      // Without an id, a new album is created. With one, the texts are written into the stored
      // album itself, and an unknown id ends in getAlbum's 404.
      const album = id ? Object.assign(albums.getAlbum(id), texts) : albums.addAlbum(user.id, texts);
      return albums.toPhotoBookTO(album, user);
    });

    api.delete('/photoBook/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      requireManager(user);
      albums.removeAlbum(albums.getAlbum(params.id));
      return {};
    });

    api.post('/storage/upload/photoBook', async (request) => {
      requireManager(request.user);
      return files.receiveUpload(request, /^image\//);
    });

    api.post('/photoBook/picture/', { schema: { body: NewPictureBody } }, ({ user, body }) => {
      requireManager(user);
      // The file is looked up together with the user, because the picture must come from that
      // person's own uploads.
      const { url } = files.getOwnFile(body.picture, user);
      // getAlbum compares ids with ===, so an id sent as text, such as "12", has to become the
      // number 12 first.
      return albums.toPictureTO(albums.addPicture(albums.getAlbum(Number(body.photoBook)), url));
    });

    api.delete('/photoBook/picture/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      requireManager(user);
      const { album, picture } = albums.getPictureWithAlbum(params.id);
      // Removes the picture from the stored album. The index is always found, because both objects
      // come from the same lookup.
      album.pictures.splice(album.pictures.indexOf(picture), 1);
      return {};
    });

    // In this call, the id is that of a picture.
    api.get('/photoBook/:id/comments', { schema: { params: IdParams } }, ({ params }) =>
      albums.toCommentTOs(albums.getPictureWithAlbum(params.id).picture),
    );

    api.post('/photoBook/comment/', { schema: { body: NewCommentSchema } }, ({ user, body }) => {
      const { album, picture } = albums.getPictureWithAlbum(body.id);
      picture.comments.push(createComment(user.id, body.text));
      const author = company.findPerson(album.authorId);
      // Authors get no notification about their own comments. The comparison is by object, so it
      // depends on findPerson returning the same object as the request's user.
      if (author && author !== user) {
        const label = `comentou uma foto do álbum <b>${toRichText(company, album.title)}</b>`;
        live.sendNotification(author, 'photobookPicture', {
          from: user,
          resourceId: picture.id,
          parentId: album.id,
          label,
        });
      }
      return albums.toCommentTOs(picture)[0];
    });

    api.delete('/photoBook/comment/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      // The permission is passed on as a flag instead of being required, so people without it get
      // as far as removeComment, which receives both the user and the flag.
      removeComment(albums.findCommentListContaining(params.id), params.id, user, isManager(user));
      return {};
    });
  },

  pods: [
    {
      group: 'Comunicação',
      position: 4,
      podType: 'photoBook',
      podTypeForMobile: 'PhotoBook',
      title: 'Álbuns de Fotos',
      icon: 'fa-images',
      countUnread: (person, world) => {
        const albums = world.get(AlbumStore);
        // Unread albums older than seven days don't count, because isNewFor also checks the age.
        return albums.all.filter((album) => albums.isNewFor(album, person)).length;
      },
    },
  ],

  notices: {
    photobookPicture: {
      // The person doesn't matter here, since everybody has access to the albums.
      hasRecord: (id, _person, world) => world.get(AlbumStore).hasPicture(id),
      // Takes the first commented picture of the newest album that has one. With the unchanged
      // example data that is picture 502, the second one of "Festa junina", whose ids begin at 501
      // after the 500 pictures of the first album.
      findExample: (_person, world) => {
        for (const { id, title, pictures } of world.get(AlbumStore).all) {
          const picture = pictures.find(({ comments }) => comments.length);
          if (!picture) continue;
          return {
            from: world.company.findPerson(picture.comments[0].authorId),
            resourceId: picture.id,
            parentId: id,
            label: `comentou uma foto do álbum <b>${toRichText(world.company, title)}</b>`,
          };
        }
        return undefined;
      },
    },
  },
};
