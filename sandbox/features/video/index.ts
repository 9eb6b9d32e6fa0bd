/*
 * Lets managers publish videos and lets people list, open and mark as read the videos that
 * VideoStore shows them. Publishing takes two calls: the first saves the texts and the audience,
 * the second uploads the file for the returned id. The audience is notified after the upload, not
 * when the texts are saved. The same store also feeds the search, the contents found by keyword
 * and the notices, so these follow the same visibility as the list.
 */
import Type from 'typebox';
import { registerCommentEndpoints } from '../../comments.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { ReadLog } from '../../read-log.ts';
import { toRichText } from '../../rich-text.ts';
import { Audience, getPage, Id, IdParams, Keyword, PageQuery } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { type Video, VideoStore } from './videos.ts';

const ListQuery = Type.Object(PageQuery('pageNumber', 'pagesize'));
const SavedVideoBody = Type.Object({
  /** 0 for a new video. */
  id: Type.Integer({ minimum: 0 }),
  preTitle: Type.String({ minLength: 3, maxLength: 100 }),
  title: Type.String({ minLength: 3, maxLength: 500 }),
  description: Type.String({ minLength: 3 }),
  sendPush: Type.Boolean(),
  publicVideo: Type.Boolean(),
  keywordsTO: Type.Array(Keyword),
  references: Type.Array(Type.Object({ title: Type.Optional(Type.String()) })),
  sponsors: Type.Array(Id),
  wrapperList: Audience,
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files, live } = world;
    const videos = world.get(VideoStore);
    const readings = world.get(ReadLog);
    const requireManager = (user: Person) => company.requirePermission(user, 'MANAGER_VIDEO');

    // The label is HTML, so the title goes through toRichText before it is put between the tags.
    // findExample below builds the same label and should change together with this one.
    const notifyAudience = (video: Video, from: Person) => {
      const label = `publicou o vídeo <b>${toRichText(company, video.title)}</b>`;
      for (const person of videos.listPeopleToNotify(video))
        live.sendNotification(person, 'video', { from, resourceId: video.id, label });
    };

    api.get('/video/list', { schema: { querystring: ListQuery } }, ({ user, query }) =>
      getPage(videos.listVideosVisibleTo(user), query).map((video) => videos.toVideoTO(video, user)),
    );

    api.get('/video/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      videos.toVideoTO(videos.getContentVisibleTo(params.id, user), user),
    );

    api.get('/video/read/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      // Uses the id of the video found for this user, so the lookup of visible content comes
      // before the reader is recorded.
      readings.addReaderOfContent('video', videos.getContentVisibleTo(params.id, user).id, user.id);
      return {};
    });

    api.post('/video/', { schema: { body: SavedVideoBody } }, ({ user, body }) => {
      requireManager(user);
      const { id, preTitle, title, description, sendPush, publicVideo, references, sponsors } = body;
      // A video must be public or name at least one audience. Otherwise nothing is saved.
      if (!publicVideo && !body.wrapperList.length)
        throw new HttpError(400, 'Escolha ao menos um público alvo');
      // A public video drops any audience that the app sent along. An empty list of references is
      // stored as undefined, which also clears earlier references when the video is edited.
      const texts = {
        preTitle,
        title,
        description,
        sendPush,
        isPublic: publicVideo,
        audience: publicVideo ? [] : body.wrapperList,
        keywords: company.findKeywordsById(body.keywordsTO),
        references: references.length ? references : undefined,
        sponsors,
      };
      // With id 0, a new video is added with the user as author. Otherwise the fields are written
      // over the existing video; author and clip aren't among them, so an edit keeps the uploaded
      // file.
      const video = id
        ? Object.assign(videos.getContentVisibleTo(id, user), texts)
        : videos.addVideo(user.id, texts);
      return videos.toVideoTO(video, user);
    });

    api.post('/storage/upload/video/:id', { schema: { params: IdParams } }, async (request) => {
      const { user, params } = request;
      requireManager(user);
      const video = videos.getContentVisibleTo(params.id, user);
      // The app sends the file again if its first upload timed out.
      const isAgain = video.clip?.sentOn !== undefined && video.authorId === user.id;
      // Only the author can replace a clip, and only one that was uploaded here and so has sentOn.
      // For other videos that have a clip, the call ends before the upload is received.
      if (video.clip && !isAgain) throw new HttpError(409, 'O vídeo já tem um arquivo');
      // The old clip is replaced only after the upload has succeeded, so a failed attempt leaves
      // the video as it was.
      const file = await files.receiveUpload(request, /^video\//);
      video.clip = { url: file.url, sentOn: Date.now() };
      // isAgain was determined before the clip was set. Determined here, it would be true for each
      // upload by the author, and nobody would be notified. A repeated upload sends no second
      // notification.
      if (video.sendPush && !isAgain) notifyAudience(video, user);
      return file;
    });

    api.delete('/video/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      const video = videos.getContentVisibleTo(params.id, user);
      requireManager(user);
      videos.removeContent(video);
      return {};
    });

    // Passes the video store and the managers' permission to the shared comment endpoints, so that
    // comments are attached to the videos of this store.
    registerCommentEndpoints(api, world, 'video', videos, 'MANAGER_VIDEO');
  },

  pods: [
    {
      group: 'Comunicação',
      position: 3,
      podType: 'video',
      podTypeForMobile: 'Video',
      title: 'Vídeos',
      icon: 'fa-video',
    },
  ],

  search: {
    // Videos without a clip or poster are still found, but without an image.
    video: (user, world) =>
      world
        .get(VideoStore)
        .listVideosVisibleTo(user)
        .map(({ id, preTitle, title, clip }) => ({
          resourceType: 'video',
          id,
          preTitle,
          title: toRichText(world.company, title),
          imageBanner: clip?.poster && world.company.toAbsoluteUrl(clip.poster),
        })),
  },

  taggedContents: {
    // Differs from the search results in the resource type and in the keywords, which the caller
    // needs to match contents by tag.
    video: (user, world) =>
      world
        .get(VideoStore)
        .listVideosVisibleTo(user)
        .map(({ id, preTitle, title, clip, keywords }) => ({
          id,
          preTitle,
          title: toRichText(world.company, title),
          imageBanner: clip?.poster && world.company.toAbsoluteUrl(clip.poster),
          resourceType: 'entity.Video',
          keywords,
        })),
  },

  notices: {
    video: {
      hasRecord: (id, person, world) => world.get(VideoStore).hasContentVisibleTo(id, person),
      // Takes the first visible video in the store's order that already has a clip, as real
      // notifications also follow an upload. If a sender is given, only that person's videos
      // count. Without a match the result is undefined.
      findExample: (person, world, from) => {
        const newest = world
          .get(VideoStore)
          .listVideosVisibleTo(person)
          .find(({ clip, authorId }) => clip && (!from || authorId === from.id));
        return (
          newest && {
            from: world.company.findPerson(newest.authorId),
            resourceId: newest.id,
            label: `publicou o vídeo <b>${toRichText(world.company, newest.title)}</b>`,
          }
        );
      },
    },
  },
};
