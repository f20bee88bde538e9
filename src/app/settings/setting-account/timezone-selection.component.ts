/*
 * Shows the time zones in a single-choice picker within a modal. When the picker is done, its
 * first selected id is turned back into a time zone, which is handed to the opener as the modal's
 * result.
 */
import { Component, input } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { PickerComponent } from '@core/ui/picker/picker.component';

/** A time zone, e.g. "Australia/Melbourne", and its name for users. */
export interface Timezone {
  readonly id: string;
  readonly name: string;
}

interface TimezoneChoice {
  readonly dismissed: true;
  /** Undefined if no time zone was set or chosen. */
  readonly selectedTimezone?: Timezone;
}

@Component({
  selector: 'app-timezone-selection',
  imports: [PickerComponent],
  template: `
    <app-picker
      one="time zone"
      many="time zones"
      [isSingle]="true"
      [items]="timezones()"
      [selectedIds]="[selectedTimezone()?.id ?? '']"
      (done)="close($event.selectedIds[0])"
    />
  `,
})
export class TimezoneSelection {
  readonly handle = injectModal<TimezoneChoice>();
  readonly timezones = input<readonly Timezone[]>([]);
  readonly selectedTimezone = input<Timezone>();

  constructor() {
    closeWithPage(this.handle);
  }

  protected close(id?: string): void {
    // An empty selection gives an undefined id and thus no time zone. The modal still closes, and
    // the account page then keeps its current value.
    const selectedTimezone = this.timezones().find((zone) => zone.id === id);
    void this.handle.dismiss({ dismissed: true, selectedTimezone });
  }
}
