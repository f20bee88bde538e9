import { type WritableSignal, inject, signal } from '@angular/core';
import { MergeService, stillThere } from '@core/data/merge.service';
import { RefusedRead } from '@core/data/read-reply';
import { AlertService } from '@core/feedback/alert.service';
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
  readonly #written = signal({ notes: '', reconcile_private_notes: '' });
  readonly values = fields(this.#written);

  /** Takes over those of the event as it is by now. What has been written stays. */
  follow(known: EventItemModel, event: EventItemModel): void {
    const [written, before, now] = [this.#written(), notesOf(known), notesOf(event)];
    const isOther = known.id !== event.id;
    const next = (name: keyof typeof now) =>
      isOther || written[name] === before[name] ? now[name] : written[name];
    this.#written.set({
      notes: next('notes'),
      reconcile_private_notes: next('reconcile_private_notes'),
    });
  }

  /** Whether to go on: not when the question stays open, nor when the notes would be lost. */
  async store(event: WritableSignal<EventItemModel>): Promise<boolean> {
    const [typed, opened] = [this.#written(), notesOf(event())];
    if (typed.notes === opened.notes && typed.reconcile_private_notes === opened.reconcile_private_notes)
      return true;
    const answer = await this.#alert.ask({
      header: 'Save notes',
      message: "Would you like to save the notes you've already typed before closing?",
      yes: 'Yes, save notes',
      no: 'No, close',
    });
    if (answer !== 'yes') return answer === 'no';
    const saved = await this.#merges.save({
      opened,
      typed,
      names: { notes: 'Client notes', reconcile_private_notes: 'Private notes' },
      read: async () => notesOf(await this.#latest(event())),
      send: ({ notes, reconcile_private_notes }) =>
        this.#events.saveReconciledNotes(event().id ?? '', notes, reconcile_private_notes),
    });
    if (!saved) return false;
    this.#written.set(saved.record);
    event.update((known) => new EventItemModel({ ...known, ...saved.record }));
    return true;
  }

  async #latest(known: EventItemModel): Promise<EventItemModel> {
    const found = await this.#events.find(known.id ?? '', true).catch((error: unknown) => {
      // Who may only reconcile it isn't told more than the list has.
      if (error instanceof RefusedRead) return known;
      throw error;
    });
    return stillThere(found ?? undefined, eventWords(known.is_class).mode);
  }
}
