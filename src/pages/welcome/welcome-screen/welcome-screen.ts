import {
  afterNextRender,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  input,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { arrowForward, thumbsUp } from 'ionicons/icons';
import Swiper from 'swiper';
import { A11y, Keyboard, Pagination } from 'swiper/modules';
import { Navigation } from '../../../navigation/navigation';
import type { WelcomeScreenTO } from '../../../records/records';
import { Messages } from '../../../services/overlays/messages';
import { Api } from '../../../services/server/api';
import { ui } from '../../../shared/ui';

addIcons({ arrowForward, thumbsUp });

/** Slides that introduce the app or one of its sections. Each user sees the slides once. */
@Component({
  selector: 'page-welcome-screen',
  imports: [ui, TranslatePipe],
  templateUrl: './welcome-screen.html',
  styleUrl: './welcome-screen.scss',
  // Swiper creates the pagination dots. Angular's scoped styles don't apply to elements that a library creates.
  encapsulation: ViewEncapsulation.None,
})
export class WelcomeScreenPage {
  readonly welcomeList = input<readonly WelcomeScreenTO[]>([]);
  /** The section of the app that the slides introduce. 0 for the whole app. */
  readonly podId = input(0);

  private readonly api = inject(Api);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly sliderElement = viewChild.required<ElementRef<HTMLElement>>('slider');
  private slider?: Swiper;

  constructor() {
    afterNextRender(() => {
      const element = this.sliderElement().nativeElement;
      this.slider = new Swiper(element, {
        modules: [A11y, Keyboard, Pagination],
        keyboard: true,
        a11y: { paginationBulletMessage: this.messages.translate('Ir para a página {{index}}') },
        pagination: { el: element.querySelector<HTMLElement>('.swiper-pagination'), clickable: true },
      });
    });
    inject(DestroyRef).onDestroy(() => this.slider?.destroy());
  }

  protected showNextSlide(): void {
    this.slider?.slideNext();
  }

  protected markAsViewed(): void {
    const podId = this.podId();
    this.api.withoutRefresh
      .send('POST', '/userdata/welcomeScreen/MOBILE/markAsSeen', null, podId > 0 ? { podId } : {})
      .subscribe({ error: console.error });
    void this.navigation.close();
  }
}
