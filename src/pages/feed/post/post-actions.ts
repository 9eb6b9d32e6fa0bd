import { inject, Service } from '@angular/core';
import { firstValueFrom, map, type Observable, Subject } from 'rxjs';
import { webAddress } from '../../../platform/browser';
import { ShareSheet } from '../../../platform/share';
import { GeneralStore } from '../../../platform/store';
import { Api, path, type Query } from '../../../services/api';
import { STALE_READS_MS } from '../../../services/app-events';
import { Busy } from '../../../services/busy';
import { Deletion } from '../../../services/deletion';
import { Messages } from '../../../services/messages';
import type { NuvraTO } from '../records';

/** Changes one post and returns all other posts as they are. */
export type ChangePost = (post: NuvraTO) => NuvraTO;

interface Like {
  isLiked: boolean;
  /** The time of the last response, by `performance.now()`. Infinity while a request is pending. */
  endedAt: number;
}

/** The storage key of the posts that the feed has displayed last. */
export const STORED_FEED = 'nuvraList';

const withLike =
  (id: number, likedNuvra: boolean): ChangePost =>
  (post) =>
    post.id !== id || Boolean(post.likedNuvra) === likedNuvra
      ? post
      : { ...post, likedNuvra, likeCount: Math.max(0, (post.likeCount ?? 0) + (likedNuvra ? 1 : -1)) };

/** Likes, shares and deletes posts. Every page that displays posts updates them with `changes` and `deletions`. */
@Service()
export class PostActions {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly deletion = inject(Deletion);
  private readonly sheet = inject(ShareSheet);
  private readonly store = inject(GeneralStore);
  private readonly messages = inject(Messages);

  /**
   * Whether the user likes a post, by the post's id. Contains the posts that were liked or unliked since the app
   * started.
   */
  private readonly likes = new Map<number, Like>();

  private readonly deleted = new Set<number>();

  /** Emits when the user likes or unlikes a post, so that every page that displays the post is updated. */
  readonly changes = new Subject<ChangePost>();
  /** Emits the id of each deleted post. */
  readonly deletions = new Subject<number>();

  /**
   * Likes the post, or removes the like. The change is displayed at once and undone if the server rejects it.
   * Only one request per post is pending at a time, and the last tap wins. Returns true if the server has accepted a
   * change.
   */
  async likeUnlike({ id, likedNuvra = false }: NuvraTO): Promise<boolean> {
    const isRequestPending = this.likes.get(id)?.endedAt === Infinity;
    this.likes.set(id, { isLiked: !likedNuvra, endedAt: Infinity });
    this.changes.next(withLike(id, !likedNuvra));
    if (isRequestPending) return false;

    let isLikedOnServer = likedNuvra;
    try {
      for (
        let like = !isLikedOnServer;
        like !== isLikedOnServer;
        like = this.likes.get(id)?.isLiked ?? isLikedOnServer
      ) {
        await firstValueFrom(this.api.getText('/nuvra/like', { nuvraId: id, like }));
        isLikedOnServer = like;
      }
      return true;
    } catch {
      this.changes.next(withLike(id, isLikedOnServer));
      void this.messages.presentToast('Não foi possível registrar a curtida', 'danger');
      return false;
    } finally {
      this.likes.set(id, { isLiked: isLikedOnServer, endedAt: performance.now() });
    }
  }

  /**
   * Returns a function that corrects the likes of loaded posts, because the server may return stale data without the
   * user's latest likes. Call it before the request, and apply the returned function to each post of the response.
   */
  watchLikes(): ChangePost {
    const requestedAt = performance.now();
    return (post) => {
      const like = this.likes.get(post.id);
      return like && like.endedAt + STALE_READS_MS > requestedAt
        ? withLike(post.id, like.isLiked)(post)
        : post;
    };
  }

  /** Loads a list of posts. Posts that the user has deleted are left out, because the server may still return them. */
  load(path: string, query: Query): Observable<NuvraTO[]> {
    const withLikes = this.watchLikes();
    return this.api
      .getList<NuvraTO>(path, query)
      .pipe(map((posts) => posts.filter(({ id }) => !this.deleted.has(id)).map(withLikes)));
  }

  /** Deletes the post after the user has confirmed it. Returns undefined if the user cancels. */
  async delete(id: number, failure = 'Erro ao excluir'): Promise<boolean | undefined> {
    const ok = await this.deletion.run(this.api.send('DELETE', path`/nuvra/id/${id}`), { failure });
    // The feed first displays the stored posts, so the deleted post is removed from them, too.
    if (ok) {
      await this.removeStored(id).catch(() => undefined);
      this.deleted.add(id);
      this.deletions.next(id);
    }
    return ok;
  }

  /** Shares the photo, the video or the link of the post. */
  async share({ nuvraType, mp4Url, thumbName720x540, nuvraLinkTO }: NuvraTO): Promise<void> {
    const file = nuvraType === 'video' ? mp4Url : nuvraType === 'photo' ? thumbName720x540 : undefined;
    const text = this.messages.translate('Compartilhar');
    const url = webAddress(nuvraLinkTO?.url);
    if (!file && !url) return;
    const outcome = await this.busy.run(
      file ? this.sheet.shareFile(file) : this.sheet.share({ title: text, text, url }),
      'Erro ao compartilhar',
    );
    if (outcome.ok && outcome.value === 'copied') void this.messages.presentToast('Link copiado', 'success');
  }

  private async removeStored(id: number): Promise<void> {
    const posts = await this.store.get<NuvraTO[]>(STORED_FEED);
    await this.store.set(
      STORED_FEED,
      posts.filter((post) => post.id !== id),
    );
  }
}
