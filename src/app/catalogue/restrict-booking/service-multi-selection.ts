/*
 * Holds what the package and membership selections share: the modal handle, the selected ids, the
 * items for the picker and the message about related items. A subclass supplies `noun` and
 * `services`, from which the items and the message are built.
 */
import { Directive, type Signal, computed, inject, input } from '@angular/core';
import { AlertService } from '@core/feedback/alert.service';
import { injectModal } from '@core/feedback/modal.service';
import { markup } from '@core/records/markup';
import { PickerComponent } from '@core/ui/picker/picker.component';
import type { RequiredService } from '@app/events/booking-restrictions';

export interface ServiceSelection {
  readonly dismissed: true;
  readonly selectedIds: readonly string[];
}

export const SELECTION_IMPORTS = [PickerComponent];

/** The length of the mark that the service adds to the name of an item with related items. */
const RELATED_MARK_LENGTH = 14;

/** Selects the packages or memberships that clients can book with. */
@Directive()
export abstract class ServiceMultiSelection {
  readonly #alert = inject(AlertService);

  readonly handle = injectModal<ServiceSelection>();
  readonly selectedIds = input<readonly string[] | null>([]);
  protected abstract readonly noun: 'package' | 'membership';
  /**
   * Set by the subclass after the fields here are initialized. `items` can still refer to it, as a
   * computed signal first runs when it is read.
   */
  protected abstract readonly services: Signal<readonly RequiredService[] | null | undefined>;

  protected readonly items = computed(() =>
    (this.services() ?? []).map((service) => ({ ...service, name: service.text })),
  );

  /**
   * Shows nothing unless the service has related items. The name is the text without its last 14
   * characters, so a text of 30 characters gives a name of 16.
   */
  protected explain({ text, related, related_items }: RequiredService): void {
    if (!related || !related_items) return;
    const name = text.slice(0, -RELATED_MARK_LENGTH);
    const message = markup`The following related ${this.noun}s are created from the original <b>${name}.</b> If you select this ${this.noun} then the client can also use these related ${this.noun}s to book the class:<br/><br/>`;
    void this.#alert.info(
      `${message}<b>${related_items}</b>`,
      this.noun === 'package' ? 'Related Packages' : 'Related Memberships',
    );
  }
}
