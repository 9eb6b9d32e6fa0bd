import { Component, input, output, ViewEncapsulation } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { LoadedPicture } from '../files/loaded-picture';
import { Avatar } from './avatar';

/** The top of a profile page, with the cover picture and the photo. The page passes the person's name as content. */
@Component({
  selector: 'app-profile-card',
  imports: [Avatar, LoadedPicture, TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  host: { class: 'card' },
  template: `
    @if (coverPicture(); as cover) {
      <img class="cover" [src]="cover" alt="" />
    }
    @if (hasPhoto()) {
      <button type="button" class="photo" [attr.aria-label]="'Foto' | translate" (click)="photoTapped.emit()">
        <app-avatar [photo]="photo()" />
      </button>
    }
    <ng-content />
  `,
  styles: `
    app-profile-card.card {
      position: relative;
      display: flex;
      flex-direction: column;
      align-items: center;
      justify-content: end;
      min-height: 260px;
      padding: 24px 16px 20px;
      background: linear-gradient(135deg, var(--menu-background), var(--ion-color-primary));
      color: #fff;
      text-align: center;
      overflow-wrap: anywhere;
      isolation: isolate;

      /* Darkens the cover picture, so that the name is readable on it. */
      &:has(h1, h2)::after {
        content: '';
        position: absolute;
        inset: 0;
        z-index: -1;
        background: linear-gradient(rgb(0 0 0 / 15%), rgb(0 0 0 / 72%));
      }

      .cover {
        position: absolute;
        inset: 0;
        z-index: -1;
        width: 100%;
        height: 100%;
        object-fit: cover;
      }

      .photo {
        --size: 112px;

        padding: 4px;
        border-radius: 50%;
        background: rgb(255 255 255 / 85%);
      }

      h1,
      h2 {
        margin: 14px 0 2px;
        font-size: 1.5rem;
        font-weight: 600;
      }

      p {
        margin: 0;
        opacity: 0.92;
      }
    }
  `,
})
export class ProfileCard {
  readonly photo = input<string>();
  readonly coverPicture = input<string>();
  /** False hides the photo, for example while the person's record is being loaded. */
  readonly hasPhoto = input(true);
  readonly photoTapped = output();
}
