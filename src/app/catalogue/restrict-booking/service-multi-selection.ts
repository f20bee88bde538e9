import { Directive, type Signal, computed, inject, input } from '@angular/core';
import { SelectionList } from '@core/data/selection-list';
import { AlertService } from '@core/feedback/alert.service';
import { injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { markup } from '@core/records/markup';
import { SelectionFrameComponent } from '@core/ui/selection-frame/selection-frame.component';
import type { BookingService } from '@app/events/booking-restrictions';

export interface ServiceSelection {
  readonly dismissed: true;
  readonly selectedIds: readonly string[];
}

export const SELECTION_IMPORTS = [PlainDirective, SelectionFrameComponent];

/** The service writes this many characters after the name of an item that others were made from. */
const RELATED_MARK_LENGTH = 14;

/** Picks the packages, or the memberships, that clients may book with. */
@Directive()
export abstract class ServiceMultiSelection {
  readonly #alert = inject(AlertService);

  readonly handle = injectModal<ServiceSelection>();
  readonly selectedIds = input<readonly string[] | null>([]);
  protected abstract readonly noun: 'package' | 'membership';
  protected abstract readonly services: Signal<readonly BookingService[] | null | undefined>;

  protected readonly list = new SelectionList<BookingService>({
    all: computed(() => this.services() ?? []),
    idOf: ({ id }) => id,
    textOf: ({ text }) => text,
    chosen: computed(() => this.selectedIds() ?? []),
  });
  protected readonly leave = (): unknown =>
    this.handle.dismiss({ dismissed: true, selectedIds: this.list.chosenIds });

  protected toggle({ id, text, related, related_items }: BookingService): void {
    this.list.toggle(id);
    if (!this.list.isChosen(id) || !related || !related_items) return;
    const name = text.slice(0, -RELATED_MARK_LENGTH);
    const message = markup`The following related ${this.noun}s are created from the original <b>${name}.</b> If you select this ${this.noun} then the client can also use these related ${this.noun}s to book the class:<br/><br/>`;
    void this.#alert.info(
      `${message}<b>${related_items}</b>`,
      this.noun === 'package' ? 'Related Packages' : 'Related Memberships',
    );
  }
}
