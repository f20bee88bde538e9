/*
 * Lets the user turn on discounts for an item, pick the accepted promo codes and limit their use.
 * Each step depends on the one before: the picker needs the discount switch, and the limit needs
 * at least one chosen code. Edits go directly into the parent's item signal, while the list of
 * codes is a two-way model, as it can change in the picker.
 */
import { Component, type WritableSignal, computed, inject, input, model } from '@angular/core';
import { ModalService } from '@core/feedback/modal.service';
import { fields } from '@core/records/fields';
import { selectedCount } from '@core/records/selection-summary';
import { FORM } from '@core/ui/form';
import type { PromoCodeModel } from '../promo-codes/promo-code.model';
import { ServicesPromoCodeMultiSelection } from '../promo-codes/services-promo-code-multi-selection.component';
import type { ServiceType } from '../service-cate.service';
import type { SoldItem } from './sold-item';

/** The promo codes that an item accepts, and how many times each client can use them. */
@Component({
  selector: 'app-services-promo-codes-control',
  imports: [FORM],
  template: `
    <app-switch-field
      label="Discount/promo codes"
      [disabled]="item().disableAllowDisccount ?? false"
      [(isOn)]="fields().allowDiscount"
    />
    @if (item().allowDiscount) {
      <app-link-field
        label="Promo codes"
        [value]="selectedCount(item().discounts_ids.length, 'code')"
        (follow)="choose()"
      />
      @if (item().discounts_ids.length) {
        <app-switch-field
          label="Limit number of discount code uses per client"
          [(isOn)]="fields().allowLimitDisccountPerClient"
        />
        @if (item().allowLimitDisccountPerClient) {
          <app-field
            label="Number of discount code uses per client"
            [isShort]="true"
            [hasError]="isLimitMissing()"
          >
            <app-number-control
              [min]="0"
              [model]="item().allow_limit_discount"
              (modelChange)="fields().allow_limit_discount.set(+($event ?? 0))"
            />
          </app-field>
        }
      }
    }
  `,
})
export class ServicesPromoCodesControl {
  readonly #modal = inject(ModalService);

  readonly service = input.required<WritableSignal<SoldItem>>();
  readonly type = input.required<ServiceType>();
  /**
   * Decided by the parent. Here it just marks the number field, which is shown while the limit is
   * switched on.
   */
  readonly isLimitMissing = input(false);
  readonly promoCodes = model<readonly PromoCodeModel[]>([]);

  /**
   * Templates see class members, not imports, so the function is exposed here.
   */
  protected readonly selectedCount = selectedCount;
  protected readonly item = computed(() => this.service()());
  protected readonly fields = computed(() => fields(this.service()));

  /**
   * Passes the current codes and ids to the picker. The ids that come back replace the old list as
   * a whole, and closing without an answer changes nothing.
   */
  protected async choose(): Promise<void> {
    const chosen = await this.#modal.openModal(ServicesPromoCodeMultiSelection, {
      promoCodes: this.promoCodes(),
      selectedIds: this.item().discounts_ids,
      serviceType: this.type(),
    });
    if (!chosen) return;
    this.fields().discounts_ids.set(chosen.selectedIds);
    // The picker includes promoCodes just when its manager replaced them. Setting the model passes
    // them on to the parent.
    if (chosen.promoCodes) this.promoCodes.set(chosen.promoCodes);
  }
}
