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
import { DatabaseStore } from '../platform/device-stores';
import { PLATFORM } from '../platform/platform';
import type { LoggedUserMobileTO, WelcomeScreenTO } from '../records/records';
import { AppEvents } from '../services/app-events';
import { importModuleWithRetry } from '../services/import-with-retry';
import { Notifications } from '../services/notifications';
import { Api } from '../services/server/api';
import { BrowserHistory } from './browser-history';
import { PictureReloader } from './picture-reloader';
import { pauseOtherMediaOnPlay } from './single-playback';
import { SocketDispatch } from './socket-dispatch';
import { UserData } from './user-data';

const COUNTER_REFRESH_INTERVAL_MS = 30_000;

/** Otherwise, the browser would open a file that the user drops on the page, and close the app. */
function refuseDroppedFiles(): void {
  for (const eventName of ['dragover', 'drop'] as const)
    document.addEventListener(eventName, (event) => {
      const { dataTransfer, target } = event;
      if (!dataTransfer?.types.includes('Files')) return;
      // A picture that is dragged from another website also counts as a file. It can be dropped into a rich-text field.
      if (dataTransfer.types.includes('text/html') && (target as HTMLElement).isContentEditable) return;
      event.preventDefault();
      dataTransfer.dropEffect = 'none';
    });
}

/** Starts everything that runs in the background while the user is signed in. Loaded after the first page. */
@Service()
export class BackgroundTasks {
  private readonly browserHistory = inject(BrowserHistory);
  private readonly api = inject(Api);
  private readonly events = inject(AppEvents);
  private readonly pictureReloader = inject(PictureReloader);
  private readonly navigation = inject(Navigation);
  private readonly notifications = inject(Notifications);
  private readonly userData = inject(UserData);
  private readonly socketDispatch = inject(SocketDispatch);
  private readonly targetRouter = inject(TargetRouter);
  private readonly isDesktop = inject(PLATFORM) === 'core';
  private readonly idleWatch = injectAsync(() =>
    importModuleWithRetry(() => import('./idle-watch')).then((code) => code.IdleWatch),
  );
  private readonly pushNotifications = injectAsync(() =>
    importModuleWithRetry(() => import('./push-notifications')).then((code) => code.PushNotifications),
  );
  private readonly store = inject(DatabaseStore);
  private readonly conversations = injectAsync(() =>
    importModuleWithRetry(() => import('../pages/chat/message-detail/threads')).then((code) => code.Threads),
  );
  private readonly presenceLog = injectAsync(() =>
    importModuleWithRetry(() => import('../services/presence-log')).then((code) => code.PresenceLog),
  );

  /** Phones receive push notifications. On desktop, inactive users are signed out. */
  async start(): Promise<void> {
    this.pictureReloader.reloadMissingPicturesWhenOnline();
    pauseOtherMediaOnPlay();
    refuseDroppedFiles();
    if (this.browserHistory.initialHash)
      void this.targetRouter.openRichTextLink(this.browserHistory.initialHash);
    // Colleagues may have sent something, and the user may have read something on another device.
    interval(COUNTER_REFRESH_INTERVAL_MS)
      .pipe(filter(() => !document.hidden))
      .subscribe(() => this.events.publish('updateNotificationCount'));
    if (this.isDesktop) {
      const windowFocused = fromEvent(window, 'focus');
      // Refreshes the page when the user returns to the window. The delay lets the app first mark the displayed items
      // as read.
      windowFocused.pipe(debounceTime(2_000)).subscribe(() => this.events.publish('doRefresh'));
      this.refreshUnreadNotificationCountOn(merge(windowFocused, this.events.staleDataPeriodEnded));
      (await this.idleWatch()).reset();
    } else {
      this.refreshUnreadNotificationCountOn(this.events.staleDataPeriodEnded);
      (await this.pushNotifications()).subscribeToPushNotifications();
    }
  }

  /**
   * Asks the server for the number of unread notifications. If the number has changed, also refreshes the counters in
   * the menu.
   */
  private refreshUnreadNotificationCountOn(triggers: Observable<unknown>): void {
    triggers
      .pipe(
        filter(() => !document.hidden),
        exhaustMap(() => this.notifications.countNotification().pipe(catchError(() => EMPTY))),
        filter((count) => count !== this.notifications.notificationsCount()),
      )
      .subscribe((count) => {
        this.notifications.notificationsCount.set(count || 0);
        this.userData.refreshMenuEntries();
      });
  }

  startTasksForUser(user: LoggedUserMobileTO): void {
    this.socketDispatch.watchSocket(user);
    this.openWelcomePage();
    // Sends attendance records that an earlier session could not send.
    void this.presenceLog().then((log) => log.sendStoredLogEntries());
    void this.sendPendingChatMessages().catch(console.error);
  }

  /**
   * Sends chat messages and files that were still being sent when the user closed the app. The user does not have to
   * open the chat.
   */
  private async sendPendingChatMessages(): Promise<void> {
    const storedKeys = await this.store.keys();
    if (storedKeys.some((key) => /^(draft chat:.* sent|chatFile )/.test(key))) await this.conversations();
  }

  private openWelcomePage(): void {
    this.api.getList<WelcomeScreenTO>('/userdata/welcomeScreen/MOBILE/unseen').subscribe({
      next: (welcomeList) => {
        if (welcomeList.length)
          void this.navigation.openModal(
            'WelcomeScreenPage',
            { welcomeList, podId: 0 },
            { preventClose: true },
          );
      },
      error: console.error,
    });
  }
}
