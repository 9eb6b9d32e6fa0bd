import { inject, NgZone, Service } from '@angular/core';
import { AlertController } from '@ionic/angular/alert-controller';
import { Idle, InterruptArgs, InterruptSource, LocalStorage, LocalStorageExpiry } from '@ng-idle/core';
import { filter, fromEvent, interval, map, merge, Subscription, throttleTime } from 'rxjs';
import { AtWork } from '../services/at-work';
import { Messages } from '../services/messages';
import { SignOut } from './sign-out';

/** Seconds without input until the warning, and from there to the sign-out. */
const IDLE = 60;
const COUNTDOWN = 60;
/** A touch on one of the warning's buttons is input too: the button must still be there to take it. */
const GRACE = 400;
/** Between two looks at whether the app works for its user. */
const WORK_CHECK = 5_000;

const inputs = 'mousemove keydown wheel mousedown touchstart touchmove scroll'.split(' ');

/** Browsers report a moving mouse also when only the page under it has changed. */
const isReal = (event: Event) =>
  !(event instanceof MouseEvent && event.type === 'mousemove' && !event.movementX && !event.movementY);

/** Who watches or listens is there, though not for ever before a clip that begins again and again. */
const isPlayed = ({ target }: Event) => target instanceof HTMLMediaElement && !target.loop;

/** Input in this window or in another one of the app, and work that the user waits for; the library's own sources need zone.js. */
class SignOfLife extends InterruptSource {
  private readonly events = merge(
    ...inputs.map((name) => fromEvent(document, name, { passive: true }).pipe(filter(isReal))),
    fromEvent(document, 'timeupdate', { capture: true }).pipe(filter(isPlayed)),
    // A removed expiry is a sign-out there, which ends the session here too.
    fromEvent<StorageEvent>(window, 'storage').pipe(
      filter(({ key, newValue }) => !!key?.endsWith('.expiry') && newValue !== null),
    ),
    interval(WORK_CHECK).pipe(
      filter(() => this.work.isRunning),
      map(() => new Event('work')),
    ),
  ).pipe(throttleTime(500));
  private watching = Subscription.EMPTY;

  constructor(private readonly work: AtWork) {
    super();
  }

  override attach(): void {
    if (this.isAttached) return;
    this.isAttached = true;
    this.watching = this.events.subscribe((event) => this.onInterrupt.emit(new InterruptArgs(this, event)));
  }

  override detach(): void {
    this.isAttached = false;
    this.watching.unsubscribe();
  }
}

/** Signs out whoever has left their desk, after a warning. */
@Service()
export class IdleWatch {
  private readonly alerts = inject(AlertController);
  private readonly messages = inject(Messages);
  private readonly signOut = inject(SignOut);
  private readonly idle = new Idle(new LocalStorageExpiry(new LocalStorage()), inject(NgZone));

  private idleAlert?: Promise<HTMLIonAlertElement>;

  constructor() {
    this.idle.setIdle(IDLE);
    this.idle.setTimeout(COUNTDOWN);
    this.idle.setInterrupts([new SignOfLife(inject(AtWork))]);
    this.idle.onIdleStart.subscribe(() => this.presentConfirm());
    this.idle.onTimeoutWarning.subscribe((seconds: number) =>
      this.tell(this.messages.translate('Você será desconectado em {{seconds}} segundos!', { seconds })),
    );
    this.idle.onIdleEnd.subscribe(() => setTimeout(() => this.closeAlert(), GRACE));
    this.idle.onTimeout.subscribe(() => {
      this.closeAlert();
      void this.signOut.logout();
    });
  }

  /** Starts the watch, or starts it over. */
  reset(): void {
    this.idle.watch();
  }

  private presentConfirm(): void {
    this.idleAlert = this.alerts.create({
      header: this.messages.translate('Alerta de Inatividade'),
      message: this.messages.translate('Você será desconectado'),
      buttons: [
        { text: this.messages.translate('Sair'), role: 'cancel', handler: () => void this.signOut.logout() },
        { text: this.messages.translate('Continuar'), handler: () => this.reset() },
      ],
    });
    void this.idleAlert.then((alert) => alert.present());
  }

  private tell(message: string): void {
    void this.idleAlert?.then((alert) => (alert.message = message));
  }

  private closeAlert(): void {
    void this.idleAlert?.then((alert) => alert.dismiss());
    this.idleAlert = undefined;
  }
}
