import { inject, Service } from '@angular/core';
import { firstValueFrom, map, type Observable, Subject } from 'rxjs';
import { completeTypedWebAddress } from '../../../platform/browser';
import { DatabaseStore } from '../../../platform/device-stores';
import { ShareSheet } from '../../../platform/share';
import { STALE_DATA_PERIOD_AFTER_CHANGE_MS } from '../../../services/app-events';
import { Deletion } from '../../../services/deletion';
import { Busy } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { Api, path, type Query } from '../../../services/server/api';
import { resendIfResponseWasLost } from '../../../services/server/request-retries';
import type { NuvraTO } from '../records';

/** A function that updates one certain post, for example after a like. It returns all other posts unchanged. */
export type PostUpdater = (post: NuvraTO) => NuvraTO;

interface Like {
  isLiked: boolean;
  /** The time of the server's last response, from `performance.now()`. Infinity while a request is pending. */
  serverRespondedAt: number;
}

export const FEED_STORAGE_KEY = 'nuvraList';

const createLikeUpdater =
  (id: number, likedNuvra: boolean): PostUpdater =>
  (post) =>
    post.id !== id || Boolean(post.likedNuvra) === likedNuvra
      ? post
      : { ...post, likedNuvra, likeCount: Math.max(0, (post.likeCount ?? 0) + (likedNuvra ? 1 : -1)) };

/** Likes, shares and deletes posts. Pages that display posts subscribe to `postLikeChanged` and `postDeleted`. */
@Service()
export class PostActions {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly deletion = inject(Deletion);
  private readonly shareSheet = inject(ShareSheet);
  private readonly store = inject(DatabaseStore);
  private readonly messages = inject(Messages);

  /** The posts that the user has liked or unliked since the app started, by the id of the post. */
  private readonly likesByPostId = new Map<number, Like>();

  private readonly deletedPostIds = new Set<number>();

  /** Emits when the user likes or unlikes a post, so that every page that displays the post is updated. */
  readonly postLikeChanged = new Subject<PostUpdater>();
  /** Emits the id of each deleted post. */
  readonly postDeleted = new Subject<number>();

  /**
   * Likes the post, or removes the like. The change is displayed at once, and undone if the server rejects the request.
   * Returns true if the server has saved the change.
   */
  async likeUnlike({ id, likedNuvra = false }: NuvraTO): Promise<boolean> {
    const isRequestPending = this.likesByPostId.get(id)?.serverRespondedAt === Infinity;
    this.likesByPostId.set(id, { isLiked: !likedNuvra, serverRespondedAt: Infinity });
    this.postLikeChanged.next(createLikeUpdater(id, !likedNuvra));
    if (isRequestPending) return false;

    let isLikedOnServer = likedNuvra;
    try {
      for (
        let like = !isLikedOnServer;
        like !== isLikedOnServer;
        like = this.likesByPostId.get(id)?.isLiked ?? isLikedOnServer
      ) {
        await firstValueFrom(
          this.api.getText('/nuvra/like', { nuvraId: id, like }).pipe(resendIfResponseWasLost()),
        );
        isLikedOnServer = like;
      }
      return true;
    } catch {
      this.postLikeChanged.next(createLikeUpdater(id, isLikedOnServer));
      void this.messages.presentToast('Não foi possível registrar a curtida', 'danger');
      return false;
    } finally {
      this.likesByPostId.set(id, { isLiked: isLikedOnServer, serverRespondedAt: performance.now() });
    }
  }

  /**
   * Returns a function that adds the user's latest likes to a loaded post, because the server may return stale data.
   * Create the function before loading the posts.
   */
  createStaleLikeCorrector(): PostUpdater {
    const requestedAt = performance.now();
    return (post) => {
      const like = this.likesByPostId.get(post.id);
      return like && like.serverRespondedAt + STALE_DATA_PERIOD_AFTER_CHANGE_MS > requestedAt
        ? createLikeUpdater(post.id, like.isLiked)(post)
        : post;
    };
  }

  /** Loads a list of posts. Leaves out posts that the user has deleted, because the server may return stale data. */
  loadPosts(apiPath: string, query: Query): Observable<NuvraTO[]> {
    const withLikes = this.createStaleLikeCorrector();
    return this.api
      .getList<NuvraTO>(apiPath, query)
      .pipe(map((posts) => posts.filter(({ id }) => !this.deletedPostIds.has(id)).map(withLikes)));
  }

  /** Asks the user to confirm, then deletes the post. Returns undefined if the user cancels. */
  async deletePost(postId: number, errorMessage = 'Erro ao excluir'): Promise<boolean | undefined> {
    const ok = await this.deletion.confirmAndDelete(this.api.send('DELETE', path`/nuvra/id/${postId}`), {
      errorMessage,
    });
    // The feed is also stored on the device. The deleted post must not appear again at the next start.
    if (ok) {
      await this.removePostFromStoredFeed(postId).catch(() => undefined);
      this.deletedPostIds.add(postId);
      this.postDeleted.next(postId);
    }
    return ok;
  }

  /** Shares the photo, the video or the link of the post. */
  async sharePost({ nuvraType, mp4Url, thumbName720x540, nuvraLinkTO }: NuvraTO): Promise<void> {
    const file = nuvraType === 'video' ? mp4Url : nuvraType === 'photo' ? thumbName720x540 : undefined;
    const text = this.messages.translate('Compartilhar');
    const url = completeTypedWebAddress(nuvraLinkTO?.url);
    if (!file && !url) return;
    const outcome = await this.busy.run(
      file ? this.shareSheet.shareFile(file) : this.shareSheet.share({ title: text, text, url }),
      'Erro ao compartilhar',
    );
    if (outcome.ok && outcome.value === 'copied') void this.messages.presentToast('Link copiado', 'success');
  }

  private async removePostFromStoredFeed(postId: number): Promise<void> {
    const posts = await this.store.get<NuvraTO[]>(FEED_STORAGE_KEY);
    await this.store.set(
      FEED_STORAGE_KEY,
      posts.filter((post) => post.id !== postId),
    );
  }
}
