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

/** Registers the phone for push notifications, and opens the event of a tapped notification. */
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
  /** Undefined until the phone is registered. It is sent when signing in, which doesn't wait for it. */
  registrationId?: string;
  #setUp?: Subscription;
  /** The event of the latest tapped notification, until it opens. */
  #pendingEventId?: string;

  /** Sets up push notifications, replacing any earlier set-up. */
  async onInit(): Promise<void> {
    if (!this.#plugin.isAvailable()) return;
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
   * Opens the event once the page is free: questions and menus are closed, but the user can first finish an
   * open form or unsaved changes on the page.
   */
  async #openEvent(id: unknown): Promise<void> {
    if (!id) return;
    const eventId = (this.#pendingEventId = String(id));
    const token = this.#storage.getToken();
    const isWanted = () => this.#pendingEventId === eventId && this.#storage.getToken() === token;
    const hasEnded = () => Boolean(token) && this.#authentication.hasEnded();
    await this.#alert.closeAll();
    await this.#modal.uncoverPage();
    // A running request usually leads to another page by itself, so wait for it.
    while (this.#isBusy() && !this.#authentication.hasEnded())
      await new Promise((resolve) => setTimeout(resolve, PAUSE));
    const mayLeave = !hasEnded() && isWanted() && (await mayLeaveOpenPage(this.#outlets));
    if (this.#pendingEventId !== eventId || !(hasEnded() || (mayLeave && isWanted()))) return;
    this.#pendingEventId = undefined;
    this.#navParams.state = { eventId };
    // The event opens after the next sign-in.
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
