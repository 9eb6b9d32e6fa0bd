import { Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../../navigation/navigation';
import { Avatar } from '../../../shared/people/avatar';
import { JobLine } from '../../../shared/people/job-line';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import type { NuvraTO } from '../records';

/** The author of a post, and the group in which it was published. A tap on the author opens the profile. */
@Component({
  selector: 'app-post-author',
  imports: [Avatar, JobLine, PersonNamePipe, TranslatePipe],
  template: `
    <button type="button" (click)="openProfile()">
      <app-avatar [photo]="post().creator?.photoS3" />
      <span>
        <strong>{{ post().creator?.name | personName }}</strong>
        <app-job-line [user]="post().creator" />
      </span>
    </button>
    @if (showGroup() && post().workGroupTO?.name; as name) {
      <div class="group">{{ 'Grupo' | translate }}: {{ name }}</div>
    }
  `,
  styles: `
    button {
      display: flex;
      align-items: center;
      gap: 12px;
      width: 100%;
      padding: 14px 16px 10px;
      color: var(--muted);
      font-size: 0.8125rem;
      text-align: start;
    }
    button > span {
      min-width: 0;
    }
    strong {
      display: block;
      color: var(--ion-text-color);
      font-size: 0.9375rem;
      font-weight: 600;
    }
    .group {
      margin: -10px 16px 10px 72px;
      color: var(--ion-color-primary);
      font-size: 0.8125rem;
    }
  `,
})
export class PostAuthor {
  readonly post = input.required<NuvraTO>();
  readonly showGroup = input(true);

  private readonly navigation = inject(Navigation);

  protected openProfile(): void {
    const selectedUser = this.post().creator;
    if (selectedUser) void this.navigation.push('DirectoryDetail', { selectedUser });
  }
}
