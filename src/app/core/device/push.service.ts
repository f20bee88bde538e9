import { Injectable, type OnDestroy, inject } from '@angular/core';
import { NavController } from '@ionic/angular/nav-controller';
import { Subscription, timer } from 'rxjs';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { PushPlugin } from './push-plugin';

/** Told the phone's registration id, or nothing when there won't be one. */
export type PushCallback = (registrationId?: string) => unknown;

const TOPIC = 'onInit';
/** How long the first set-up of a run gives the phone before it asks whether notifications are allowed at all. */
const FIRST_CHECK = 13_000;
/** The longest that anybody waits for the id once the user has answered the permission question. */
const LONGEST_WAIT = 15_000;

/** Registers the phone for push notifications, and opens the event that a tapped one is about. */
@Injectable({ providedIn: 'root' })
export class PushService implements OnDestroy {
  readonly #plugin = inject(PushPlugin);
  readonly #state = inject(StateService);
  readonly #storage = inject(StorageService);
  readonly #navParams = inject(NavParamsService);
  readonly #nav = inject(NavController);
  readonly #alert = inject(AlertService);
  readonly #modal = inject(ModalService);
  /** Logins that wait for the id. Each is answered once, whatever the phone reports after that. */
  readonly #waiting = new Set<PushCallback>();
  #setUp?: Subscription;
  /** The event of the notification that was tapped last, until it opens. */
  #wanted?: string;

  /** Sets push notifications up. A later set-up takes the place of the one before. */
  async onInit(callback?: PushCallback): Promise<void> {
    if (callback) this.#waiting.add(callback);
    if (!this.#plugin.isThere()) return this.#answer();
    const firstCheck = this.#setUp ? 0 : FIRST_CHECK;
    this.#setUp?.unsubscribe();
    const setUp = (this.#setUp = new Subscription());
    this.#listen(setUp);
    try {
      const isAllowed = await this.#plugin.askPermission();
      if (setUp.closed) return;
      if (!isAllowed) return this.#answer();
      setUp.add(timer(LONGEST_WAIT).subscribe(() => this.#answer()));
      await this.#plugin.register();
    } catch (error) {
      report(error);
      if (!setUp.closed) this.#answer();
      return;
    }
    await this.#plugin.subscribe(TOPIC).then(() => {
      setUp.add(timer(firstCheck).subscribe(() => void this.#checkPermission(setUp)));
    }, report);
  }

  ngOnDestroy(): void {
    this.#setUp?.unsubscribe();
  }

  #listen(setUp: Subscription): void {
    setUp.add(
      this.#plugin.events().subscribe((event) => {
        if (event.kind === 'registration') this.#answer(event.id);
        else if (event.kind === 'notification') void this.#openEvent(event.data['event_id']);
        else {
          report(event.error);
          this.#answer();
        }
      }),
    );
  }

  /** A phone that doesn't ask its user can have notifications switched off all the same. */
  async #checkPermission(setUp: Subscription): Promise<void> {
    const isAllowed = await this.#plugin.isAllowed().catch(report);
    if (!isAllowed && !setUp.closed) this.#answer();
  }

  #answer(registrationId?: string): void {
    const waiting = [...this.#waiting];
    this.#waiting.clear();
    for (const callback of waiting) callback(registrationId);
  }

  /** What lies over the page would hide the event: a question or a menu goes, a form is the user's to finish first. */
  async #openEvent(id: unknown): Promise<void> {
    if (!id) return;
    const eventId = (this.#wanted = String(id));
    const token = this.#storage.getToken();
    await this.#alert.closeAll();
    await this.#modal.uncoverPage();
    if (this.#wanted !== eventId || this.#storage.getToken() !== token) return;
    this.#wanted = undefined;
    this.#state.triggerState.next({ eventId });
    this.#navParams.state = { eventId };
    const list = this.#storage.isClientApp() ? 'bookings/my-booking' : 'dashboard/upcoming';
    void this.#nav.navigateRoot(`/tabs/${list}`);
  }
}

function report(error: unknown): void {
  console.error('Error with Push plugin', error);
}
