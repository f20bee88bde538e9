/*
 * Draws a textarea for each note and binds it to the parent's own signal, so typing changes the
 * parent's values directly and no output is needed. Focus sets `open`, which enlarges that field,
 * and `tap` clears it again.
 */
import { Component, type WritableSignal, input, signal } from '@angular/core';
import { FORM } from '@core/ui/form';

export interface NoteField<Name extends string = string> {
  /**
   * Picks the signal in `values` and tracks the row, so it must be unique within `notes`.
   */
  readonly name: Name;
  readonly title: string;
  /** Describes the people with access to the note. */
  readonly mark: string;
  readonly isForClient: boolean;
}

/** Fields for the notes of an event. Only one is open at a time, and tapping its label closes it. */
@Component({
  selector: 'app-note-fields',
  imports: [FORM],
  template: `
    @for (note of notes(); track note.name) {
      <app-field (click)="tap(note.name, $event)">
        <span slot="label">
          {{ note.title }}
          <span class="badge" [class.green]="note.isForClient" [class.danger]="!note.isForClient">{{
            note.mark
          }}</span>
        </span>
        <textarea
          rows="1"
          maxlength="500"
          [class.open]="open() === note.name"
          [readonly]="isReadOnly()"
          [(ngModel)]="values()[note.name]"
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
export class NoteFieldsComponent<Name extends string> {
  readonly notes = input.required<readonly NoteField<Name>[]>();
  readonly values = input.required<Readonly<Record<Name, WritableSignal<string>>>>();
  readonly isReadOnly = input(false);
  protected readonly open = signal<Name | null>(null);

  protected tap(name: Name, event: Event): void {
    // Clicks in the text leave the field open, and a click on a field that isn't open keeps its
    // default action.
    if ((event.target as HTMLElement).localName === 'textarea' || this.open() !== name) return;
    // A label's default action would focus the textarea, and its focus handler would reopen the
    // field.
    event.preventDefault();
    this.open.set(null);
  }
}
