import { type WritableSignal, inject, signal } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { fields } from '@core/records/fields';
import { EventItemModel } from '@app/events/event.model';
import { EventService } from '@app/events/event.service';

const notesOf = ({ notes, reconcile_private_notes }: EventItemModel) => ({
  notes: notes ?? '',
  reconcile_private_notes: reconcile_private_notes ?? '',
});

/** The notes that are written while an event is reconciled. They are stored as it is finished, or left. */
export class ReconcileNotes {
  readonly #alert = inject(AlertService);
  readonly #events = inject(EventService);
  readonly #writes = inject(WriteService);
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
    const [written, stored] = [this.#written(), notesOf(event())];
    const { notes, reconcile_private_notes } = written;
    if (notes === stored.notes && reconcile_private_notes === stored.reconcile_private_notes) return true;
    const answer = await this.#alert.ask({
      header: 'Save notes',
      message: "Would you like to save the notes you've already typed before closing?",
      yes: 'Yes, save notes',
      no: 'No, close',
    });
    if (answer !== 'yes') return answer === 'no';
    const done = await this.#writes.runWrite({
      send: () => this.#events.saveReconciledNotes(event().id ?? '', notes, reconcile_private_notes),
    });
    if (done) event.update((known) => new EventItemModel({ ...known, ...written }));
    return Boolean(done);
  }
}
