import { Component, input, signal } from '@angular/core';
import { FORM } from '@core/ui/form';
import type { EventDraft } from '../event/event-draft';

const NOTES = [
  { name: 'workout_plan', title: 'Workout notes', isForClient: true },
  { name: 'notes', title: 'Other notes', isForClient: true },
  { name: 'reconcile_private_notes', title: 'Private notes', isForClient: false },
] as const;

type Note = (typeof NOTES)[number]['name'];

/** The notes of an event. They are stored with it. One field at a time is open; a tap on its label closes it again. */
@Component({
  selector: 'app-event-notes-component',
  imports: [FORM],
  template: `
    @for (note of notes; track note.name) {
      <app-field (click)="tap(note.name, $event)">
        <span slot="label">
          {{ note.title }}
          <span class="badge" [class.green]="note.isForClient" [class.danger]="!note.isForClient">{{
            note.isForClient ? 'visible to client' : 'hidden'
          }}</span>
        </span>
        <textarea
          rows="1"
          maxlength="500"
          [class.open]="open() === note.name"
          [readonly]="draft().record().disabled_edition"
          [(ngModel)]="draft().field[note.name]"
          (focus)="open.set(note.name)"
        ></textarea>
      </app-field>
    }
  `,
  styles: `
    .badge {
      margin-left: 4px;
    }

    .open {
      min-height: 120px;
    }
  `,
})
export class EventNotesComponent {
  readonly draft = input.required<EventDraft>();
  protected readonly notes = NOTES;
  protected readonly open = signal<Note | null>(null);

  protected tap(name: Note, event: Event): void {
    if ((event.target as HTMLElement).localName === 'textarea' || this.open() !== name) return;
    event.preventDefault();
    this.open.set(null);
  }
}
