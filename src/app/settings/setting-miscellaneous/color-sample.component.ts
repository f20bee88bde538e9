/*
 * Draws a short sample text in the colours of a category, using the same colour function as the
 * calendar's day tiles.
 */
import { Component, computed, input } from '@angular/core';
import { tileColors } from '@app/calendar/day/day-tiles';
import type { EventCategoryModel } from '@app/events/event-category.model';

/** Shows the colours of a category as in the calendar. */
@Component({
  selector: 'app-color-sample',
  template: 'Text',
  styles: `
    :host {
      flex: none;
      padding: 0 10px;
      border-radius: 6px;
      font: 700 13px/26px var(--ion-font-family);
    }
  `,
  host: {
    '[style.background]': 'colors().background',
    '[style.color]': 'colors().color',
  },
})
export class ColorSampleComponent {
  readonly category = input.required<EventCategoryModel>();
  /**
   * Computed from the input, so the sample follows along while a colour is being edited.
   */
  protected readonly colors = computed(() => tileColors(this.category()));
}
