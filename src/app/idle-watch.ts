import { inject, NgZone, Service } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { Idle, InterruptArgs, InterruptSource, LocalStorage, LocalStorageExpiry } from '@ng-idle/core';
import { filter, fromEvent, interval, map, merge, Subscription, throttleTime } from 'rxjs';
import { ActiveWork } from '../services/active-work';
import { Messages } from '../services/overlays/messages';
import { SignOut } from './sign-out';

/** On desktop, inactive users first see a warning and are then signed out. */
const IDLE_SECONDS_UNTIL_WARNING = 60;
const SECONDS_FROM_WARNING_TO_SIGN_OUT = 60;
/**
 * Pressing a button of the warning counts as activity, which closes the warning. The delay keeps the button in place
 * until the click has reached it.
 */
const DELAY_BEFORE_CLOSING_WARNING_MS = 400;
/** How often to check whether the user is waiting for an upload or another request. */
const PENDING_REQUEST_CHECK_INTERVAL_MS = 5_000;

const inputEvents = 'mousemove keydown wheel mousedown touchstart touchmove scroll'.split(' ');

/** Browsers also report `mousemove` when the page changes under a mouse that doesn't move. */
const isCausedByUser = (event: Event) =>
  !(event instanceof MouseEvent && event.type === 'mousemove' && !event.movementX && !event.movementY);

/** Playing media counts as user activity, except for looping clips: they would keep the session open forever. */
const isFromNonLoopingMedia = ({ target }: Event) => target instanceof HTMLMediaElement && !target.loop;

/**
 * Detects user activity: input in any window of the app, playing media, and requests that the user waits for. The event
 * sources of the idle library can't be used, because they need zone.js.
 */
class UserActivity extends InterruptSource {
  private readonly activityEvents = merge(
    ...inputEvents.map((name) => fromEvent(document, name, { passive: true }).pipe(filter(isCausedByUser))),
    fromEvent(document, 'timeupdate', { capture: true }).pipe(filter(isFromNonLoopingMedia)),
    // Activity in another window of the app stores a new expiry time. Signing out deletes the time and is no activity.
    fromEvent<StorageEvent>(window, 'storage').pipe(
      filter(({ key, newValue }) => !!key?.endsWith('.expiry') && newValue !== null),
    ),
    interval(PENDING_REQUEST_CHECK_INTERVAL_MS).pipe(
      filter(() => this.work.isRunning),
      map(() => new Event('work')),
    ),
  ).pipe(throttleTime(500));
  private subscription = Subscription.EMPTY;

  constructor(private readonly work: ActiveWork) {
    super();
  }

  override attach(): void {
    if (this.isAttached) return;
    this.isAttached = true;
    this.subscription = this.activityEvents.subscribe((event) =>
      this.onInterrupt.emit(new InterruptArgs(this, event)),
    );
  }

  override detach(): void {
    this.isAttached = false;
    this.subscription.unsubscribe();
  }
}

/** Signs out inactive users on desktop after a warning. */
@Service()
export class IdleWatch {
  private readonly alerts = inject(AlertController);
  private readonly messages = inject(Messages);
  private readonly signOut = inject(SignOut);
  private readonly work = inject(ActiveWork);
  private readonly idleTimer = new Idle(new LocalStorageExpiry(new LocalStorage()), inject(NgZone));

  private idleAlert?: Promise<HTMLIonAlertElement>;

  constructor() {
    this.idleTimer.setIdle(IDLE_SECONDS_UNTIL_WARNING);
    this.idleTimer.setTimeout(SECONDS_FROM_WARNING_TO_SIGN_OUT);
    this.idleTimer.setInterrupts([new UserActivity(this.work)]);
    this.idleTimer.onIdleStart.subscribe(() => {
      this.work.isUserInactive.set(true);
      this.presentConfirm();
    });
    this.idleTimer.onTimeoutWarning.subscribe((seconds: number) =>
      this.updateIdleWarningText(
        this.messages.translate('Você será desconectado em {{seconds}} segundos!', { seconds }),
      ),
    );
    this.idleTimer.onIdleEnd.subscribe(() => {
      this.work.isUserInactive.set(false);
      setTimeout(() => this.closeIdleWarning(), DELAY_BEFORE_CLOSING_WARNING_MS);
    });
    this.idleTimer.onTimeout.subscribe(() => {
      this.closeIdleWarning();
      void this.signOut.logout();
    });
  }

  /** Starts the countdown to the inactivity warning again. */
  reset(): void {
    this.idleTimer.watch();
  }

  private presentConfirm(): void {
    this.idleAlert = this.alerts.create({
      header: this.messages.translate('Alerta de Inatividade'),
      message: this.messages.translate('Você será desconectado'),
      buttons: [
        // This button must not have the role "cancel". Ionic would also call its handler when the user presses Escape or
        // clicks outside the alert.
        { text: this.messages.translate('Sair'), handler: () => void this.signOut.logout() },
        { text: this.messages.translate('Continuar'), handler: () => this.reset() },
      ],
    });
    void this.idleAlert.then((alert) => alert.present());
  }

  private updateIdleWarningText(message: string): void {
    void this.idleAlert?.then((alert) => (alert.message = message));
  }

  private closeIdleWarning(): void {
    void this.idleAlert?.then((alert) => alert.dismiss());
    this.idleAlert = undefined;
  }
}
