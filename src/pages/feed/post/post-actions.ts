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

/** Changes one post and leaves the others as they are. */
export type ChangePost = (post: NuvraTO) => NuvraTO;

interface Like {
  isLiked: boolean;
  /** Infinity while it is on its way to the server. */
  endedAt: number;
}

/** Where the device keeps the feed of the last visit. */
export const STORED_FEED = 'nuvraList';

const withLike =
  (id: number, likedNuvra: boolean): ChangePost =>
  (post) =>
    post.id !== id || Boolean(post.likedNuvra) === likedNuvra
      ? post
      : { ...post, likedNuvra, likeCount: Math.max(0, (post.likeCount ?? 0) + (likedNuvra ? 1 : -1)) };

/** What people do with a post, on every screen that shows one. */
@Service()
export class PostActions {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly deletion = inject(Deletion);
  private readonly sheet = inject(ShareSheet);
  private readonly store = inject(GeneralStore);
  private readonly messages = inject(Messages);

  /** The likes given and taken back since the start, by post. */
  private readonly likes = new Map<number, Like>();

  private readonly deleted = new Set<number>();

  /** Every screen that shows posts follows these, so that a like shows wherever the post does. */
  readonly changes = new Subject<ChangePost>();
  /** The ids of posts that are gone. */
  readonly deletions = new Subject<number>();

  /**
   * Likes the post, or takes the like back. It shows at once and is taken back if the server refuses it.
   * One request runs at a time for a post; the last tap wins. Answers whether the server has taken a change.
   */
  async likeUnlike({ id, likedNuvra = false }: NuvraTO): Promise<boolean> {
    const isRunning = this.likes.get(id)?.endedAt === Infinity;
    this.likes.set(id, { isLiked: !likedNuvra, endedAt: Infinity });
    this.changes.next(withLike(id, !likedNuvra));
    if (isRunning) return false;

    let stored = likedNuvra;
    try {
      for (let like = !stored; like !== stored; like = this.likes.get(id)?.isLiked ?? stored) {
        await firstValueFrom(this.api.getText('/nuvra/like', { nuvraId: id, like }));
        stored = like;
      }
      return true;
    } catch {
      this.changes.next(withLike(id, stored));
      void this.messages.presentToast('Não foi possível registrar a curtida', 'danger');
      return false;
    } finally {
      this.likes.set(id, { isLiked: stored, endedAt: performance.now() });
    }
  }

  /**
   * Call it before loading posts, and apply the returned function to each loaded post: the server may not know of the user's
   * latest likes yet.
   */
  watchLikes(): ChangePost {
    const askedAt = performance.now();
    return (post) => {
      const like = this.likes.get(post.id);
      return like && like.endedAt + STALE_READS_MS > askedAt ? withLike(post.id, like.isLiked)(post) : post;
    };
  }

  /** Loads a list of posts without those that the user has deleted, which the server may still return. */
  load(path: string, query: Query): Observable<NuvraTO[]> {
    const withLikes = this.watchLikes();
    return this.api
      .getList<NuvraTO>(path, query)
      .pipe(map((posts) => posts.filter(({ id }) => !this.deleted.has(id)).map(withLikes)));
  }

  /** Asks first. Answers whether the post was deleted; nothing if the user changed their mind. */
  async delete(id: number, failure = 'Erro ao excluir'): Promise<boolean | undefined> {
    const ok = await this.deletion.run(this.api.send('DELETE', path`/nuvra/id/${id}`), { failure });
    // The feed begins with its stored posts.
    if (ok) {
      await this.removeStored(id).catch(() => undefined);
      this.deleted.add(id);
      this.deletions.next(id);
    }
    return ok;
  }

  /** Passes on the photo, the video or the link. */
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
