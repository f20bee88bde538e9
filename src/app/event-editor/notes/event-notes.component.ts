/*
 * Lists the note fields of an event draft and hands them, with the draft's values and its
 * read-only flag, to the component that renders them.
 */
import { Component, input } from '@angular/core';
import { NoteFieldsComponent } from '@app/events/event-notes/note-fields.component';
import type { EventDraft } from '../event/event-draft';

const MARKS = { client: 'visible to client', private: 'hidden' };

/** The notes of an event. They are saved together with it. */
@Component({
  selector: 'app-event-notes-component',
  imports: [NoteFieldsComponent],
  template: `
    <app-note-fields
      [notes]="notes"
      [values]="draft().field"
      [isReadOnly]="draft().record().disabled_edition"
    />
  `,
})
export class EventNotesComponent {
  readonly draft = input.required<EventDraft>();
  /**
   * The mark and isForClient state the same fact twice, so changing one for a row means changing
   * the other.
   */
  protected readonly notes = [
    { name: 'workout_plan', title: 'Workout notes', mark: MARKS.client, isForClient: true },
    { name: 'notes', title: 'Other notes', mark: MARKS.client, isForClient: true },
    { name: 'reconcile_private_notes', title: 'Private notes', mark: MARKS.private, isForClient: false },
  ] as const;
}
