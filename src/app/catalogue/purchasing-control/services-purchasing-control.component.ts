/*
 * Combines the online purchasing switch, the store link and the promo codes of an item, and takes
 * the item off sale when it can't be sold online. That answer comes from the item, its type and
 * the user's payment settings; it blocks the switch, hides the promo codes and makes an effect set
 * allow_purchase to false. The children receive the same record signal, so their edits and the
 * effect's work on one record.
 */
import { Component, type WritableSignal, computed, effect, inject, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { copyOutline } from 'ionicons/icons';
import { copyText } from '@core/device/clipboard';
import { openExternal } from '@core/device/open-external';
import { fields } from '@core/records/fields';
import { StateService } from '@core/state/state.service';
import { FieldComponent } from '@core/ui/field/field.component';
import { showTip } from '@core/ui/help-tip/help-tip.directive';
import type { PromoCodeModel } from '../promo-codes/promo-code.model';
import type { ServiceType } from '../service-cate.service';
import { ServicesAllowOnlinePurchasingControl } from './services-allow-online-purchasing-control.component';
import { ServicesPromoCodesControl } from './services-promo-codes-control.component';
import { type SoldItem, canSellOnline } from './sold-item';

addIcons({ copyOutline });

/** Whether clients can buy an item in the online store, its address there, and its promo codes. */
@Component({
  selector: 'app-services-purchasing-control',
  imports: [FieldComponent, IonIcon, ServicesAllowOnlinePurchasingControl, ServicesPromoCodesControl],
  template: `
    <app-services-allow-online-purchasing-control
      [type]="type()"
      [notAllowPurchase]="notAllowPurchase()"
      [service]="record()"
    />
    @if (address()) {
      <app-field label="Public direct store link" [isShort]="true">
        <button #copyButton type="button" class="copy" aria-label="Copy" (click)="copy(copyButton)">
          <ion-icon name="copy-outline" />
        </button>
        <button slot="under" type="button" class="address link" (click)="openExternal(address())">
          {{ address() }}
        </button>
      </app-field>
    }
    @if (!notAllowPurchase()) {
      <app-services-promo-codes-control
        [type]="type()"
        [isLimitMissing]="isLimitMissing()"
        [(promoCodes)]="promoCodes"
        [service]="record()"
      />
    }
  `,
  styles: `
    .copy {
      display: grid;
      place-items: center;
      width: 44px;
      height: 44px;
      margin: -11px;
      color: var(--icon);
      font-size: 22px;
    }

    .address {
      display: block;
      margin-top: -17px;
      padding: 11px var(--side) 14px 0;
      font: 400 14px/19px var(--ion-font-family);
      overflow-wrap: anywhere;
    }
  `,
})
export class ServicesPurchasingControl<T extends SoldItem> {
  readonly #user = inject(StateService).globalState.user;

  /**
   * The parent's signal rather than a copy of the record, as both change its fields and mustn't overwrite
   * each other.
   */
  readonly service = input.required<WritableSignal<T>>();
  readonly type = input.required<ServiceType>();
  readonly isLimitMissing = input(false);
  readonly promoCodes = model<readonly PromoCodeModel[]>([]);

  /**
   * The cast is needed because a writable signal of T isn't assignable to one of SoldItem: its
   * set() would accept a record without T's other fields. The children change the record through
   * fields().
   */
  protected readonly record = computed(() => this.service() as unknown as WritableSignal<SoldItem>);
  protected readonly item = computed(() => this.record()());
  protected readonly openExternal = openExternal;
  /**
   * An item without an id shows no link, even if it has an address.
   */
  protected readonly address = computed(() => this.item().id && this.item().website_route_store);
  /**
   * With PayPal as the only integration, a paid membership gives true, while a product or a free
   * membership gives false.
   */
  protected readonly notAllowPurchase = computed(
    () => !canSellOnline(this.item(), this.type(), this.#user()),
  );

  constructor() {
    // An effect needs an injection context, which the constructor provides. It tracks the signals
    // that the method reads.
    effect(() => this.onDisableAllowPurchase());
  }

  /** Runs automatically when the item, its price or the business's payment settings change. */
  onDisableAllowPurchase(): void {
    // Switches off and never on. The write makes the effect run again, and the check of
    // allow_purchase ends it there. An item that becomes free later stays off until the user
    // switches it on.
    if (this.notAllowPurchase() && this.item().allow_purchase)
      fields(this.record()).allow_purchase.set(false);
  }

  protected async copy(button: HTMLElement): Promise<void> {
    // Waits, so the tip appears after copying and not at all if that throws. The button exists
    // only while there's an address, so '' is there for the type.
    await copyText(this.address() ?? '');
    showTip(button, 'Copied');
  }
}
