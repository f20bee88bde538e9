/*
 * Shows promo codes as a checkbox list in a modal and hands the ticked ids back when it closes.
 * The codes come in as an input, but the list works on a writable signal, because the manager
 * opened from the footer can replace them. Choices stay in the selection list until leaving the
 * modal passes them to the opener.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { SelectionList } from '@core/data/selection-list';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SelectionFrameComponent } from '@core/ui/selection-frame/selection-frame.component';
import type { ServiceType } from '../service-cate.service';
import type { PromoCodeModel } from './promo-code.model';
import { type ManagedPromoCodes, ServicesPromoCodeListComponent } from './services-promo-code-list.component';

interface PromoCodeSelection extends ManagedPromoCodes {
  readonly selectedIds: readonly string[];
}

/** Selects the promo codes that an item accepts. */
@Component({
  selector: 'app-services-promo-code-multi-selection',
  imports: [PlainDirective, SaveFooterComponent, SelectionFrameComponent],
  template: `
    <app-selection-frame
      title="Select promo codes"
      notice="No Promo Code found"
      moreText="Loading more promo codes..."
      [list]="list"
      [back]="leave"
    >
      @for (code of list.shown(); track code.id) {
        <label class="row plain">
          <span class="row-body"><span class="row-title" [plain]="code.fullStr"></span></span>
          <input type="checkbox" [checked]="list.isChosen(code.id!)" (change)="list.toggle(code.id!)" />
        </label>
      }
      <app-save-footer slot="foot" text="Manage promo codes" [save]="manage" />
    </app-selection-frame>
  `,
})
export class ServicesPromoCodeMultiSelection {
  readonly #modal = inject(ModalService);

  readonly handle = injectModal<PromoCodeSelection>();
  readonly promoCodes = input<readonly PromoCodeModel[]>([]);
  readonly selectedIds = input<readonly string[]>([]);
  readonly serviceType = input.required<ServiceType>();

  /**
   * Starts as the input and can be overwritten by manage(). The input itself stays as the opener
   * gave it, which lets leave() tell whether the codes were replaced.
   */
  readonly #codes = linkedSignal(() => this.promoCodes());
  protected readonly list = new SelectionList({
    all: this.#codes,
    idOf: ({ id }) => id ?? '',
    textOf: ({ fullStr }) => fullStr,
    chosen: computed(() => this.selectedIds()),
  });

  /**
   * Compares the arrays by reference, not by content. If manage() has stored another array, it
   * goes along; otherwise promoCodes is left out of the result.
   */
  protected readonly leave = (): unknown => {
    const promoCodes = this.#codes();
    return this.handle.dismiss({
      dismissed: true,
      selectedIds: this.list.chosenIds,
      ...(promoCodes !== this.promoCodes() && { promoCodes }),
    });
  };

  protected readonly manage = async (): Promise<void> => {
    const before = this.#codes();
    const inputs = { promoCodes: before, serviceType: this.serviceType() };
    const managed = await this.#modal.openModal(ServicesPromoCodeListComponent, inputs);
    if (!managed?.promoCodes) return;
    const kept = new Set(managed.promoCodes.map(({ id }) => id));
    // Collects just the ids that disappeared in the manager, so a chosen id that wasn't in the
    // list beforehand survives. With codes 1, 2, 3 before and 1, 3, 4 after, removed is {2}, and a
    // choice of 2, 3, 9 becomes 3, 9.
    const removed = new Set(before.map(({ id }) => id).filter((id) => !kept.has(id)));
    this.list.choose(this.list.chosenIds.filter((id) => !removed.has(id)));
    this.#codes.set(managed.promoCodes);
    this.list.text.set('');
  };
}
