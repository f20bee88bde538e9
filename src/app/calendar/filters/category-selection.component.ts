import { Component, input } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import type { EventCategoryModel } from '@app/events/event-category.model';
import { KindSelectionComponent, type KindSelection } from './kind-selection.component';

/** Picks any number of event categories. None chosen at first stands for all. */
@Component({
  selector: 'app-category-selection-component',
  imports: [KindSelectionComponent],
  template: `
    <app-kind-selection
      title="Select categories"
      all="All categories"
      notice="No category found"
      moreText="Loading more categories..."
      [items]="categories()"
      [selectedIds]="selectedIds()"
      [isShowSelectAll]="isShowSelectAll()"
      [hasColors]="true"
      (done)="handle.dismiss($event)"
    />
  `,
})
export class CategorySelectionComponent {
  readonly handle = injectModal<KindSelection>();
  readonly categories = input<readonly EventCategoryModel[]>([]);
  readonly selectedIds = input<readonly string[]>([]);
  readonly isShowSelectAll = input(false);
}
