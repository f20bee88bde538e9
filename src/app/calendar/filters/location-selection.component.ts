/*
 * Shows a list of locations in a modal and dismisses it with what was picked. It only connects the
 * opener's inputs to the shared picker, and the picker's `done` event to the modal handle.
 */
import { Component, input } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { type Picked, PickerComponent } from '@core/ui/picker/picker.component';
import type { EventLocationModel } from '@app/events/event-location.model';

/** Selects locations. Opens with all selected if `selectedIds` is empty. */
@Component({
  selector: 'app-location-selection-component',
  imports: [PickerComponent],
  template: `
    <app-picker
      one="location"
      many="locations"
      [items]="locations()"
      [selectedIds]="selectedIds()"
      [hasAll]="isShowSelectAll()"
      (done)="handle.dismiss($event)"
    />
  `,
})
export class LocationSelectionComponent {
  readonly handle = injectModal<Picked>();
  /**
   * Empty by default, so the picker gets a valid list even if the opener passes none.
   */
  readonly locations = input<readonly EventLocationModel[]>([]);
  readonly selectedIds = input<readonly string[]>([]);
  readonly isShowSelectAll = input(false);
}
