import Type from 'typebox';
import { registerCommentCalls } from '../../comments.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { ReadLog } from '../../read-log.ts';
import { richText } from '../../rich-text.ts';
import { Audience, ById, Id, Keyword, page, Part } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { type Video, Videos } from './videos.ts';

const List = Type.Object(Part('pageNumber', 'pagesize'));
const SavedVideo = Type.Object({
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
    const videos = world.get(Videos);
    const readings = world.get(ReadLog);
    const manage = (user: Person) => company.requireManager(user, 'MANAGER_VIDEO');

    const announce = (video: Video, from: Person) => {
      const label = `publicou o vídeo <b>${richText(company, video.title)}</b>`;
      for (const person of videos.audienceOf(video))
        live.notify(person, 'video', { from, resourceId: video.id, label });
    };

    api.get('/video/list', { schema: { querystring: List } }, ({ user, query }) =>
      page(videos.visibleTo(user), query).map((video) => videos.videoTO(video, user)),
    );

    api.get('/video/:id', { schema: { params: ById } }, ({ user, params }) =>
      videos.videoTO(videos.find(params.id, user), user),
    );

    api.get('/video/read/:id', { schema: { params: ById } }, ({ user, params }) => {
      readings.add('video', videos.find(params.id, user).id, user.id);
      return {};
    });

    api.post('/video/', { schema: { body: SavedVideo } }, ({ user, body }) => {
      manage(user);
      const { id, preTitle, title, description, sendPush, publicVideo, references, sponsors } = body;
      if (!publicVideo && !body.wrapperList.length)
        throw new HttpError(400, 'Escolha ao menos um público alvo');
      const texts = {
        preTitle,
        title,
        description,
        sendPush,
        isPublic: publicVideo,
        audience: publicVideo ? [] : body.wrapperList,
        keywords: company.findKeywords(body.keywordsTO),
        references: references.length ? references : undefined,
        sponsors,
      };
      const video = id ? Object.assign(videos.find(id, user), texts) : videos.add(user.id, texts);
      return videos.videoTO(video, user);
    });

    api.post('/storage/upload/video/:id', { schema: { params: ById } }, async (request) => {
      const { user, params } = request;
      manage(user);
      const video = videos.find(params.id, user);
      // If the response was lost, the app sends the file again.
      const isAgain = video.clip?.sentOn !== undefined && video.authorId === user.id;
      if (video.clip && !isAgain) throw new HttpError(409, 'O vídeo já tem um arquivo');
      const file = await files.receive(request, /^video\//);
      video.clip = { url: file.url, sentOn: Date.now() };
      if (video.sendPush && !isAgain) announce(video, user);
      return file;
    });

    api.delete('/video/:id', { schema: { params: ById } }, ({ user, params }) => {
      const video = videos.find(params.id, user);
      manage(user);
      videos.remove(video);
      return {};
    });

    registerCommentCalls(api, world, 'video', videos, 'MANAGER_VIDEO');
  },

  pods: [
    {
      group: 'Comunicação',
      place: 3,
      podType: 'video',
      podTypeForMobile: 'Video',
      title: 'Vídeos',
      icon: 'fa-video',
    },
  ],

  search: {
    video: (user, world) =>
      world
        .get(Videos)
        .visibleTo(user)
        .map(({ id, preTitle, title, clip }) => ({
          resourceType: 'video',
          id,
          preTitle,
          title: richText(world.company, title),
          imageBanner: clip?.poster && world.company.toAbsoluteUrl(clip.poster),
        })),
  },

  taggedContents: {
    video: (user, world) =>
      world
        .get(Videos)
        .visibleTo(user)
        .map(({ id, preTitle, title, clip, keywords }) => ({
          id,
          preTitle,
          title: richText(world.company, title),
          imageBanner: clip?.poster && world.company.toAbsoluteUrl(clip.poster),
          resourceType: 'entity.Video',
          keywords,
        })),
  },

  notices: {
    video: {
      has: (id, person, world) => world.get(Videos).has(id, person),
      example: (person, world, from) => {
        const newest = world
          .get(Videos)
          .visibleTo(person)
          .find(({ clip, authorId }) => clip && (!from || authorId === from.id));
        return (
          newest && {
            from: world.company.findPerson(newest.authorId),
            resourceId: newest.id,
            label: `publicou o vídeo <b>${richText(world.company, newest.title)}</b>`,
          }
        );
      },
    },
  },
};
