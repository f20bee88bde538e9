import { Component, input } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import type { EventLocationModel } from '@app/events/event-location.model';
import { KindSelectionComponent, type KindSelection } from './kind-selection.component';

/** Picks any number of places. None chosen at first stands for all. */
@Component({
  selector: 'app-location-selection-component',
  imports: [KindSelectionComponent],
  template: `
    <app-kind-selection
      title="Select locations"
      all="All locations"
      notice="No location found"
      moreText="Loading more locations..."
      [items]="locations()"
      [selectedIds]="selectedIds()"
      [isShowSelectAll]="isShowSelectAll()"
      (done)="handle.dismiss($event)"
    />
  `,
})
export class LocationSelectionComponent {
  readonly handle = injectModal<KindSelection>();
  readonly locations = input<readonly EventLocationModel[]>([]);
  readonly selectedIds = input<readonly string[]>([]);
  readonly isShowSelectAll = input(false);
}
