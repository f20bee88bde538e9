/*
 * Shows a list of event categories in a modal, each row led by a swatch in the category's own
 * colours. Whoever opens the modal supplies the inputs, which the template hands to the shared
 * picker. The picker's result goes back through the modal handle, so that dismissing is the only
 * output here.
 */
import { Component, input } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { type Picked, PickerComponent } from '@core/ui/picker/picker.component';
import type { EventCategoryModel } from '@app/events/event-category.model';

/** Selects event categories. Opens with all selected if `selectedIds` is empty. */
@Component({
  selector: 'app-category-selection-component',
  imports: [PickerComponent],
  template: `
    <app-picker
      one="category"
      many="categories"
      [items]="categories()"
      [selectedIds]="selectedIds()"
      [hasAll]="isShowSelectAll()"
      (done)="handle.dismiss($event)"
    >
      <ng-template let-category>
        <span
          class="swatch"
          aria-hidden="true"
          [style.background-color]="category?.color"
          [style.color]="category?.color_text"
        ></span>
      </ng-template>
    </app-picker>
  `,
  styles: `
    .swatch {
      display: grid;
      flex: none;
      place-items: center;
      width: 28px;
      height: 28px;
      margin-right: 12px;
      border-radius: 8px;
      background: var(--fill);
      color: var(--icon);
    }

    .swatch::after {
      width: 8px;
      height: 8px;
      border-radius: 50%;
      background: currentcolor;
      content: '';
    }
  `,
})
export class CategorySelectionComponent {
  /**
   * The type argument matches the payload of the picker's `done` event, which is therefore passed
   * to `dismiss` without conversion.
   */
  readonly handle = injectModal<Picked>();
  readonly categories = input<readonly EventCategoryModel[]>([]);
  readonly selectedIds = input<readonly string[]>([]);
  /**
   * Only decides whether the picker gets `hasAll`, and has no influence on which rows start
   * selected.
   */
  readonly isShowSelectAll = input(false);
}
