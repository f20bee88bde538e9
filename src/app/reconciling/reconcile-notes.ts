import { type WritableSignal, inject, linkedSignal, signal } from '@angular/core';
import { MergeService, requireFound } from '@core/data/merge.service';
import { RefusedRead } from '@core/data/read-reply';
import { AlertService } from '@core/feedback/alert.service';
import { EditedForm } from '@core/page/edited-form';
import { fields } from '@core/records/fields';
import { EventItemModel, eventWords } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';

const notesOf = ({ notes, reconcile_private_notes }: EventItemModel) => ({
  notes: notes ?? '',
  reconcile_private_notes: reconcile_private_notes ?? '',
});

/** Notes typed while reconciling an event. They are saved when it is finished, or on leaving the page. */
export class ReconcileNotes {
  readonly #alert = inject(AlertService);
  readonly #events = inject(EventService);
  readonly #merges = inject(MergeService);
  readonly #eventId = signal('');
  readonly #edited = new EditedForm('notes', {
    opened: () => ({ notes: '', reconcile_private_notes: '' }),
    recordId: this.#eventId,
    isReady: () => this.#eventId() !== '',
    name: () => 'these notes',
  });
  /** Changed notes stay visible, including those restored from a draft. */
  readonly isShown = linkedSignal<boolean, boolean>({
    source: this.#edited.isChanged,
    computation: (isChanged, before) => isChanged || (before?.value ?? false),
  });
  readonly values = fields(this.#edited.form);

  /** Takes over the event's current notes, but keeps what the user has typed. */
  update(event: EventItemModel): void {
    this.#eventId.set(event.id ?? '');
    this.#edited.opened.set(notesOf(event));
  }

  /** Offers to save unsaved notes. Resolves to false if the user cancels or saving fails. */
  async store(event: WritableSignal<EventItemModel>): Promise<boolean> {
    if (!this.#edited.isChanged()) return true;
    const answer = await this.#alert.ask({
      header: 'Save notes',
      message: "Would you like to save the notes you've already typed before closing?",
      yes: 'Yes, save notes',
      no: 'No, close',
    });
    if (answer === 'no') this.#edited.drop();
    if (answer !== 'yes') return answer === 'no';
    const saved = await this.#merges.save({
      form: this.#edited,
      opened: this.#edited.opened(),
      typed: this.#edited.form(),
      names: { notes: 'Client notes', reconcile_private_notes: 'Private notes' },
      read: async () => notesOf(await this.#latest(event())),
      send: ({ notes, reconcile_private_notes }) =>
        this.#events.saveReconciledNotes(event().id ?? '', notes, reconcile_private_notes),
    });
    if (!saved) return false;
    this.#edited.opened.set(saved.record);
    event.update((known) => new EventItemModel({ ...known, ...saved.record }));
    return true;
  }

  async #latest(known: EventItemModel): Promise<EventItemModel> {
    const found = await this.#events.find(known.id ?? '', true).catch((error: unknown) => {
      // Users who may only reconcile the event can't read more than the list gave them.
      if (error instanceof RefusedRead) return known;
      throw error;
    });
    return requireFound(found ?? undefined, eventWords(known.is_class).mode);
  }
}
