import { type WritableSignal, inject, linkedSignal, signal } from '@angular/core';
import { MergeService, requireFound } from '@core/data/merge.service';
import { RefusedRead } from '@core/data/read-reply';
import { AlertService } from '@core/feedback/alert.service';
import { Typed } from '@core/page/typed';
import { fields } from '@core/records/fields';
import { EventItemModel, eventWords } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';

const notesOf = ({ notes, reconcile_private_notes }: EventItemModel) => ({
  notes: notes ?? '',
  reconcile_private_notes: reconcile_private_notes ?? '',
});

/** The notes that are written while an event is reconciled. They are stored as it is finished, or left. */
export class ReconcileNotes {
  readonly #alert = inject(AlertService);
  readonly #events = inject(EventService);
  readonly #merges = inject(MergeService);
  readonly #eventId = signal('');
  readonly #typed = new Typed('notes', {
    opened: () => ({ notes: '', reconcile_private_notes: '' }),
    of: this.#eventId,
    isThere: () => this.#eventId() !== '',
    name: () => 'these notes',
  });
  /** Changed notes stay visible, including those restored from a draft. */
  readonly isShown = linkedSignal<boolean, boolean>({
    source: this.#typed.isChanged,
    computation: (isChanged, before) => isChanged || (before?.value ?? false),
  });
  readonly values = fields(this.#typed.form);

  /** Takes over those of the event as it is by now. What has been written stays. */
  follow(event: EventItemModel): void {
    this.#eventId.set(event.id ?? '');
    this.#typed.opened.set(notesOf(event));
  }

  /** Whether to go on: not when the question stays open, nor when the notes would be lost. */
  async store(event: WritableSignal<EventItemModel>): Promise<boolean> {
    if (!this.#typed.isChanged()) return true;
    const answer = await this.#alert.ask({
      header: 'Save notes',
      message: "Would you like to save the notes you've already typed before closing?",
      yes: 'Yes, save notes',
      no: 'No, close',
    });
    if (answer === 'no') this.#typed.drop();
    if (answer !== 'yes') return answer === 'no';
    const saved = await this.#merges.save({
      form: this.#typed,
      opened: this.#typed.opened(),
      typed: this.#typed.form(),
      names: { notes: 'Client notes', reconcile_private_notes: 'Private notes' },
      read: async () => notesOf(await this.#latest(event())),
      send: ({ notes, reconcile_private_notes }) =>
        this.#events.saveReconciledNotes(event().id ?? '', notes, reconcile_private_notes),
    });
    if (!saved) return false;
    this.#typed.opened.set(saved.record);
    event.update((known) => new EventItemModel({ ...known, ...saved.record }));
    return true;
  }

  async #latest(known: EventItemModel): Promise<EventItemModel> {
    const found = await this.#events.find(known.id ?? '', true).catch((error: unknown) => {
      // Who may only reconcile it isn't told more than the list has.
      if (error instanceof RefusedRead) return known;
      throw error;
    });
    return requireFound(found ?? undefined, eventWords(known.is_class).mode);
  }
}
