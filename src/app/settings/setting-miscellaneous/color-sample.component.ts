import { Component, input } from '@angular/core';
import { EventCategoryModel } from '@app/events/event-category.model';

/** How a text looks in the colours of a category. */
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
    '[style.background]': 'category().color || defaults.DEFAULT_COLOR',
    '[style.color]': 'category().color_text || defaults.DEFAULT_COLOR_TEXT',
  },
})
export class ColorSampleComponent {
  readonly category = input.required<EventCategoryModel>();
  protected readonly defaults = EventCategoryModel;
}
