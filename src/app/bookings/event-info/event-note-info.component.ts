/*
 * Shows a modal with two headed blocks of text from the event input: its workout plan and its
 * notes. The title and the blocks are computed from that input, so both follow it if another event
 * is set.
 */
import { Component, computed, input } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { toNoteMarkup } from '@core/records/texts';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { MoreTextComponent } from '@core/ui/more-text/more-text.component';
import { type EventModel, eventWords } from '@app/events/event.model';

/** The business's notes for the clients of an event. */
@Component({
  selector: 'app-event-note-info-component',
  imports: [ModalFrameComponent, MoreTextComponent],
  template: `
    <app-modal-frame [title]="title()">
      @for (note of notes(); track note.label) {
        <h2 class="heading">{{ note.label }}</h2>
        <app-more-text [markup]="note.markup" />
      }
    </app-modal-frame>
  `,
  styles: `
    app-more-text {
      margin: 0 var(--side);
    }
  `,
})
export class EventNoteInfoComponent {
  readonly handle = injectModal();
  readonly event = input.required<EventModel>();

  protected readonly title = computed(() => `${eventWords(this.event().is_class).title} notes`);
  /**
   * Both entries are returned even if the event has no such text. The template tracks the blocks
   * by label, so the labels must stay different from each other.
   */
  protected readonly notes = computed(() => {
    const { workout_plan, notes } = this.event();
    return [
      { label: 'Workout notes', markup: toNoteMarkup(workout_plan) },
      { label: 'Other notes', markup: toNoteMarkup(notes) },
    ];
  });
}
