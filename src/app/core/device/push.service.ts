import { Injectable, type OnDestroy, inject } from '@angular/core';
import { ChildrenOutletContexts } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import type { Subscription } from 'rxjs';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { mayLeaveOpenPage } from '@core/page/may-leave';
import { AuthenticationService } from '@core/session/authentication.service';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { PushPlugin } from './push-plugin';

const TOPIC = 'onInit';
const PAUSE = 200;

/** Registers the phone for push notifications, and opens the event that a tapped one is about. */
@Injectable({ providedIn: 'root' })
export class PushService implements OnDestroy {
  readonly #plugin = inject(PushPlugin);
  readonly #state = inject(StateService);
  readonly #storage = inject(StorageService);
  readonly #navParams = inject(NavParamsService);
  readonly #nav = inject(NavController);
  readonly #alert = inject(AlertService);
  readonly #authentication = inject(AuthenticationService);
  readonly #modal = inject(ModalService);
  readonly #outlets = inject(ChildrenOutletContexts);
  /** Once the phone has told it. It goes with a sign-in, which never waits for it. */
  registrationId?: string;
  #setUp?: Subscription;
  /** The event of the notification that was tapped last, until it opens. */
  #wanted?: string;

  /** Sets push notifications up. A later set-up takes the place of the one before. */
  async onInit(): Promise<void> {
    if (!this.#plugin.isThere()) return;
    this.#setUp?.unsubscribe();
    const setUp = (this.#setUp = this.#listen());
    try {
      if (!(await this.#plugin.askPermission()) || setUp.closed) return;
      await this.#plugin.register();
      await this.#plugin.subscribe(TOPIC);
    } catch (error) {
      report(error);
    }
  }

  ngOnDestroy(): void {
    this.#setUp?.unsubscribe();
  }

  #listen(): Subscription {
    return this.#plugin.events().subscribe((event) => {
      if (event.kind === 'registration') this.registrationId = event.id;
      else if (event.kind === 'notification') void this.#openEvent(event.data['event_id']);
      else report(event.error);
    });
  }

  /**
   * What lies over the page would hide the event: a question or a menu goes, a form is the user's to finish first. So is what is
   * half done on the page itself.
   */
  async #openEvent(id: unknown): Promise<void> {
    if (!id) return;
    const eventId = (this.#wanted = String(id));
    const token = this.#storage.getToken();
    const isWanted = () => this.#wanted === eventId && this.#storage.getToken() === token;
    const hasEnded = () => Boolean(token) && this.#authentication.hasEnded();
    await this.#alert.closeAll();
    await this.#modal.uncoverPage();
    // What is on its way mostly leads on from the page by itself.
    while (this.#isBusy() && !this.#authentication.hasEnded())
      await new Promise((resolve) => setTimeout(resolve, PAUSE));
    const mayLeave = !hasEnded() && isWanted() && (await mayLeaveOpenPage(this.#outlets));
    if (this.#wanted !== eventId || !(hasEnded() || (mayLeave && isWanted()))) return;
    this.#wanted = undefined;
    this.#navParams.state = { eventId };
    // It opens after the next login.
    if (hasEnded()) return;
    this.#state.triggerState.next({ eventId });
    const list = this.#storage.isClientApp() ? 'bookings/my-booking' : 'dashboard/upcoming';
    void this.#nav.navigateRoot(`/tabs/${list}`);
  }

  #isBusy(): boolean {
    const { writes, isLoadingScreen } = this.#state.globalState;
    return writes.isBusy || isLoadingScreen();
  }
}

function report(error: unknown): void {
  console.error('Error with Push plugin', error);
}
