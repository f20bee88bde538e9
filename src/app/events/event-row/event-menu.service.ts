/*
 * Builds the menu of an event's row and carries out the action that is chosen. `open` gathers
 * facts about the event once, keeps the actions whose `isShown` accepts them, and binds each to
 * its entry in `#acts`. Editing and the waiting list open with the row's own event, while
 * check-in, reconciling and choosing clients load the event again first. Cancelling, deleting and
 * undoing a reconciliation end in a confirmation of `EventChanges`. Pages get their data through
 * `NavParamsService`, not through the path.
 */
import { Injectable, type TemplateRef, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import {
  backspaceOutline,
  banOutline,
  checkmarkCircleOutline,
  createOutline,
  eyeOutline,
  peopleOutline,
  thumbsUpOutline,
  trashOutline,
  watchOutline,
} from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { RefusedRead, payloadOf } from '@core/data/read-reply';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { BusinessService } from '@core/people/business.service';
import { TrainerModel } from '@core/people/trainer.model';
import { StateService } from '@core/state/state.service';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { EventChanges } from '../event-changes.service';
import { EventClientsChoice } from '../event-clients-choice.service';
import { EventConstants } from '../event.constants';
import { type EventModel, eventWords } from '../event.model';
import { EventService } from '../event.service';
import type { UnreconcileInfo } from '../popups/unreconcile-info';
import { EVENT_ACTIONS, type EventAction } from './event-actions';
import { type EventDisplay, isOutdated } from './event-display';

// Runs once, when this module is first loaded, as Ionicons finds these icons by name only after
// they are registered.
addIcons({
  backspaceOutline,
  banOutline,
  checkmarkCircleOutline,
  createOutline,
  eyeOutline,
  peopleOutline,
  thumbsUpOutline,
  trashOutline,
  watchOutline,
});

const CHECK_IN = '/event-check-in';

type DisplayOf = (event: EventModel) => EventDisplay;
/**
 * The result is unknown because some actions return a promise and others return nothing.
 */
type Act = (event: EventModel, displayOf: DisplayOf) => unknown;

/** The menu of an event's row, and its actions. */
@Injectable({ providedIn: 'root' })
export class EventMenuService {
  readonly #business = inject(BusinessService);
  readonly #changes = inject(EventChanges);
  readonly #choice = inject(EventClientsChoice);
  readonly #events = inject(EventService);
  readonly #loader = inject(LoaderService);
  readonly #menu = inject(ActionMenuService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);

  /**
   * The `Record` type makes the compiler reject an `EventAction` without an entry here. The arrow
   * functions keep `this`, so they can be called later from the menu.
   */
  readonly #acts: Readonly<Record<EventAction, Act>> = {
    edit: (event) => this.#open('/event', { event }),
    wait: (event) => this.#open('/event', { event, defaultTab: EventConstants.FORM_WAITING_LIST_TAB }),
    checkin: (event, displayOf) => this.#openLatest(CHECK_IN, event, displayOf),
    reconcile: (event, displayOf) => this.#openLatest('/event-reconcile', event, displayOf),
    unreconcile: (event) => this.#unreconcile(event),
    client: (event) => this.#chooseClients(event),
    cancel: (event) => this.#changes.openCancelConfirm(event, true),
    uncancel: (event) => this.#changes.openCancelConfirm(event, false),
    delete: (event) => this.#changes.openDeleteConfirm(event),
  };

  open(
    head: TemplateRef<unknown>,
    event: EventModel,
    displayOf: DisplayOf,
    isCalendar: boolean,
  ): Promise<void> {
    const facts = {
      event,
      isCalendar,
      mayEditAll: this.#business.trainerAllowed(TrainerModel.CALENDAR_ALL_EDIT_PERMISSION),
      mayReconcile: this.#business.isAllowReconcile(event),
      mayUnreconcile: this.#business.wasReconciled(event, true),
    };
    const actions = EVENT_ACTIONS.filter(({ isShown }) => isShown(facts)).map(
      ({ action, text, icon, isDanger }) => ({
        text,
        icon,
        isDanger,
        // Runs on choosing, with the event as the row had it when the menu was opened.
        act: () => this.#acts[action](event, displayOf),
      }),
    );
    return this.#menu.open(head, actions);
  }

  #open(path: string, state: Readonly<Record<string, unknown>>): void {
    // Set before navigating, so that it is in place when the page arrives. It replaces the state
    // of an earlier navigation.
    this.#navParams.state = state;
    void this.#nav.navigateForward(path);
  }

  /**
   * Loads the event again, as it may have been moved or cancelled since. A cancelled event has no check-in.
   */
  async #openLatest(path: string, known: EventModel, displayOf: DisplayOf): Promise<void> {
    const event = await this.#loader.duringVisit(() =>
      this.#events.find(known.id ?? '').catch((error: unknown) => {
        // Staff who may only reconcile the event can't load it, so the list's version is used.
        if (error instanceof RefusedRead) return known;
        // Other failures reject, so no page opens with data that may be old.
        throw error;
      }),
    );
    // `find` gives null for a deleted event, and has by then told the user and marked the events
    // as changed.
    if (!event) return;
    // Comes before the check below, so that the change is also marked when no page opens.
    if (isOutdated(known, event)) this.#state.markEventsChanged();
    // An event cancelled since the list was loaded opens neither page. One that the row already
    // showed as cancelled can still be reconciled, but not checked in.
    if (event.cancelled && (!known.cancelled || path === CHECK_IN))
      this.#toast.danger(`This ${eventWords(event.is_class).mode} has been cancelled`);
    else this.#open(path, { event, eventDisplay: displayOf(event) });
  }

  /**
   * The confirmation needs the loaded info, so if that request fails, this rejects and nothing is
   * asked.
   */
  async #unreconcile(event: EventModel): Promise<void> {
    const info = await this.#loader.duringVisit(async () =>
      payloadOf<UnreconcileInfo>(await lastValueFrom(this.#events.getUnreconcileInfo(event.id ?? ''))),
    );
    await this.#changes.openUnreconcileConfirm(event, info);
  }

  /** Loads the event again, as clients may have booked since the list was loaded. */
  async #chooseClients({ id = '' }: EventModel): Promise<void> {
    const event = await this.#loader.duringVisit(() => this.#events.find(id));
    if (!event) return;
    // Taken from the event just loaded. With the row's version, a client who booked since would be
    // missing from the selection that is passed on for saving.
    const selectedIds = event.event_clients.map(({ client_id }) => client_id);
    await this.#choice.chooseAndSave(
      event,
      selectedIds,
      `${eventWords(event.is_class).title} has been changed`,
    );
  }
}
