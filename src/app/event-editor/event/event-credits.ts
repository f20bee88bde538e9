import { inject } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Reply } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { AuthenticationService } from '@core/session/authentication.service';
import { EventService } from '@app/events/event.service';
import { EventSpecifyServiceModalComponent } from '../specify-service/event-specify-service-modal.component';
import {
  type Choices,
  type SentOffers,
  defaultCredits,
  toOffers,
  usesCredit,
} from '../specify-service/service-choices';
import type { EventDraft } from './event-draft';
import { clientIdsOf } from './event-form';
import type { EventLists } from './event-lists';

/**
 * The packages and memberships that pay for an event. They are chosen before it is saved, and used afterwards. Until then
 * they stay in the form: if the reply to the save is lost, the next one wouldn't find them again.
 */
export class EventCredits {
  readonly #alert = inject(AlertService);
  readonly #authentication = inject(AuthenticationService);
  readonly #events = inject(EventService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);

  constructor(
    private readonly draft: EventDraft,
    private readonly lists: EventLists,
    private readonly read: <T>(reply: Observable<Reply>) => Promise<T>,
  ) {}

  /** Asks about clients without an obvious choice. Resolves to false if the user goes back. */
  async choose(): Promise<boolean> {
    const { clientSelected, clientsSpecify, use_subscription } = this.draft.form();
    const specified = Object.entries(clientsSpecify).filter(([client]) => clientSelected.includes(client));
    if (!use_subscription) {
      // An empty choice gives a credit back.
      const returned = specified.filter(([, choice]) => !usesCredit(choice));
      this.draft.field.clientsSpecify.set(Object.fromEntries(returned));
      return true;
    }
    // Clients who were booked like this before have paid.
    const event = this.draft.record();
    const paid = event.use_subscription ? clientIdsOf(event) : [];
    const added = clientSelected.filter((client) => !clientsSpecify[client] && !paid.includes(client));
    const credits = added.length ? await this.#creditsFor(added) : {};
    if (!credits) return false;
    this.draft.field.clientsSpecify.set({ ...credits, ...Object.fromEntries(specified) });
    return true;
  }

  /** Returns the credits that clients use by default, and asks about clients for whom none is the obvious one. */
  async #creditsFor(clientIds: readonly string[]): Promise<Choices | null> {
    const { is_class: isClass, date } = this.draft.form();
    const event = { id: this.draft.record().id, is_class: isClass, date };
    // The form may still be loading the offers for these clients or this day.
    const sent = await this.read<SentOffers>(this.#events.getSpecifyServiceToDeduct(event, clientIds));
    const { byClient } = toOffers(sent);
    const credits = defaultCredits(byClient);
    const offers = Object.fromEntries(Object.entries(byClient).filter(([client]) => !credits[client]));
    if (Object.keys(offers).length === 0) return credits;
    const inputs = { isClass, offers, clients: await this.lists.clientsToName() };
    const answer = await this.#modal.openModal(EventSpecifyServiceModalComponent, inputs);
    return answer ? { ...credits, ...answer.clientSpecify } : null;
  }

  /**
   * Uses or gives back the chosen credits. The event is already saved, even if this fails. Sending the same credits again
   * uses none twice.
   */
  async useOrReturn(eventId: string, credits: Choices, done: string): Promise<void> {
    if (Object.keys(credits).length === 0) return;
    const send = () => this.#events.saveSpecifyServiceToDeduct(eventId, credits);
    const question = {
      header: done,
      message: 'However, the packages and memberships may not have been updated.',
      yes: 'Try again',
      no: 'Leave it',
    };
    while (!(await this.#writes.runWrite({ send })))
      if (this.#authentication.hasEnded() || (await this.#alert.ask(question)) !== 'yes') return;
  }
}
