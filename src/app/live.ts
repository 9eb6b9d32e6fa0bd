import { inject, injectAsync, Service } from '@angular/core';
import {
  catchError,
  debounceTime,
  EMPTY,
  exhaustMap,
  filter,
  fromEvent,
  interval,
  merge,
  type Observable,
} from 'rxjs';
import { Navigation } from '../navigation/navigation';
import { TargetRouter } from '../navigation/target-router';
import { PLATFORM } from '../platform/platform';
import { GeneralStore } from '../platform/store';
import type { LoggedUserMobileTO, WelcomeScreenTO } from '../records/records';
import { Api } from '../services/api';
import { AppEvents } from '../services/app-events';
import { fetchCode } from '../services/fetch-code';
import { Notifications } from '../services/notifications';
import { AddressBar } from './address-bar';
import { LatePictures } from './late-pictures';
import { keepOneVoice } from './one-voice';
import { SocketDispatch } from './socket-dispatch';
import { UserData } from './user-data';

const NOTICE_CHECK = 30_000;

/** Everything that runs in the background during a session. Its code is loaded after the first page. */
@Service()
export class Live {
  private readonly addressBar = inject(AddressBar);
  private readonly api = inject(Api);
  private readonly events = inject(AppEvents);
  private readonly latePictures = inject(LatePictures);
  private readonly navigation = inject(Navigation);
  private readonly notifications = inject(Notifications);
  private readonly data = inject(UserData);
  private readonly socket = inject(SocketDispatch);
  private readonly targets = inject(TargetRouter);
  private readonly isDesktop = inject(PLATFORM) === 'core';
  private readonly idleWatch = injectAsync(() =>
    fetchCode(() => import('./idle-watch')).then((code) => code.IdleWatch),
  );
  private readonly pushNotices = injectAsync(() =>
    fetchCode(() => import('./push-notices')).then((code) => code.PushNotices),
  );
  private readonly store = inject(GeneralStore);
  private readonly conversations = injectAsync(() =>
    fetchCode(() => import('../pages/chat/message-detail/threads')).then((code) => code.Threads),
  );
  private readonly presenceLog = injectAsync(() =>
    fetchCode(() => import('../services/presence-log')).then((code) => code.PresenceLog),
  );

  /**
   * Only phones receive push notifications. On desktop, the app regularly asks the server for new ones, and signs out
   * inactive users.
   */
  async start(): Promise<void> {
    this.latePictures.watch();
    keepOneVoice();
    if (this.addressBar.link) void this.targets.openPageLink(this.addressBar.link);
    if (this.isDesktop) {
      const windowFocused = fromEvent(window, 'focus');
      // The user may have read something on the phone meanwhile. The app first reports what it displays as read, hence
      // the delay.
      windowFocused.pipe(debounceTime(2_000)).subscribe(() => this.events.publish('doRefresh'));
      this.countNotices(merge(interval(NOTICE_CHECK), windowFocused, this.events.serverCaughtUp));
      (await this.idleWatch()).reset();
    } else {
      this.countNotices(this.events.serverCaughtUp);
      (await this.pushNotices()).start();
    }
  }

  /** Refreshes the pods' counters only if the number of unread notifications has changed. */
  private countNotices(triggers: Observable<unknown>): void {
    triggers
      .pipe(
        filter(() => !document.hidden),
        exhaustMap(() => this.notifications.countNotification().pipe(catchError(() => EMPTY))),
        filter((count) => count !== this.notifications.notificationsCount()),
      )
      .subscribe((count) => {
        this.notifications.notificationsCount.set(count || 0);
        this.data.renewPods();
      });
  }

  follow(user: LoggedUserMobileTO): void {
    this.socket.watchSocket(user);
    this.loadWelcomeScreen();
    // Sends the attendance records of events that could not be sent in an earlier session.
    void this.presenceLog().then((log) => log.send());
    void this.resumeConversations().catch(console.error);
  }

  /**
   * Sends chat messages and files that were still pending when the app was closed, without waiting for the chat to
   * open.
   */
  private async resumeConversations(): Promise<void> {
    const storedKeys = await this.store.keys();
    if (storedKeys.some((key) => /^(draft chat:.* sent|chatFile )/.test(key))) await this.conversations();
  }

  private loadWelcomeScreen(): void {
    this.api.getList<WelcomeScreenTO>('/userdata/welcomeScreen/MOBILE/unseen').subscribe({
      next: (welcomeList) => {
        if (welcomeList.length)
          void this.navigation.openModal('WelcomeScreenPage', { welcomeList, podId: 0 }, { insistent: true });
      },
      error: console.error,
    });
  }
}
