import { inject, Service } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { webAddress } from '../../../platform/browser';
import { ShareSheet } from '../../../platform/share';
import { Api, path } from '../../../services/api';
import { Busy } from '../../../services/busy';
import { Choices } from '../../../services/choices';
import { UtilServiceProvider } from '../../../services/util';
import type { NuvraTO } from '../records';

/** How a screen changes the post with the id wherever it shows it. */
export type ChangePost = (id: number, change: (post: NuvraTO) => NuvraTO) => void;

const withLike =
  (likedNuvra: boolean) =>
  (post: NuvraTO): NuvraTO =>
    Boolean(post.likedNuvra) === likedNuvra
      ? post
      : { ...post, likedNuvra, likeCount: Math.max(0, (post.likeCount ?? 0) + (likedNuvra ? 1 : -1)) };

/** What people do with a post, on every screen that shows one. */
@Service()
export class PostActions {
  private readonly api = inject(Api);
  private readonly busy = inject(Busy);
  private readonly choices = inject(Choices);
  private readonly sheet = inject(ShareSheet);
  private readonly util = inject(UtilServiceProvider);

  /** The last wish for each post whose like is on its way. */
  private readonly wishes = new Map<number, boolean>();

  /**
   * Likes the post, or takes the like back. The screen shows it at once and takes it back if the server refuses.
   * One request runs at a time for a post; the last tap wins. Answers whether the server has taken a change.
   */
  async likeUnlike({ id, likedNuvra = false }: NuvraTO, change: ChangePost): Promise<boolean> {
    change(id, withLike(!likedNuvra));
    const isRunning = this.wishes.has(id);
    this.wishes.set(id, !likedNuvra);
    if (isRunning) return false;

    let stored = likedNuvra;
    try {
      for (let like = !stored; like !== stored; like = this.wishes.get(id) ?? stored) {
        await firstValueFrom(this.api.getText('/nuvra/like', { nuvraId: id, like }));
        stored = like;
      }
      return true;
    } catch {
      change(id, withLike(stored));
      void this.util.presentToast(this.util.translate('Não foi possível registrar a curtida'), 'danger');
      return false;
    } finally {
      this.wishes.delete(id);
    }
  }

  /** A post that has just come from the server, with the like that is still on its way there. */
  withRunningLike(post: NuvraTO): NuvraTO {
    const wish = this.wishes.get(post.id);
    return wish === undefined ? post : withLike(wish)(post);
  }

  /** Asks first. Answers whether the post was deleted; nothing if the user changed their mind. */
  async delete(id: number, failure = 'Erro ao excluir'): Promise<boolean | undefined> {
    if (!(await this.choices.confirm('Confirmar Exclusão'))) return undefined;
    return (await this.busy.run(this.api.send('DELETE', path`/nuvra/id/${id}`), failure)).ok;
  }

  /** Passes on the photo, the video or the link. */
  async share({ nuvraType, mp4Url, thumbName720x540, nuvraLinkTO }: NuvraTO): Promise<void> {
    const file = nuvraType === 'video' ? mp4Url : nuvraType === 'photo' ? thumbName720x540 : undefined;
    const text = this.util.translate('Compartilhar');
    const url = webAddress(nuvraLinkTO?.url);
    if (!file && !url) return;
    const outcome = await this.busy.run(
      file ? this.sheet.shareFile(file) : this.sheet.share({ title: text, text, url }),
      'Erro ao compartilhar',
    );
    if (outcome.ok && outcome.value === 'copied')
      void this.util.presentToast(this.util.translate('Link copiado'), 'success');
  }
}
