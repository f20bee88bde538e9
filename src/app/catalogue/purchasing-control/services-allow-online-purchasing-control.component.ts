/*
 * Draws the online purchasing switch and, below it, the one for paying a membership upfront. The
 * parent passes the item's own signal and decides through notAllowPurchase whether the item can be
 * sold online. If it can't, a disabled checkbox takes the place of the switch, and a tap on its
 * field runs explain() to fill in the warning. Otherwise the switches write straight to the item's
 * fields.
 */
import { Component, type WritableSignal, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircle } from 'ionicons/icons';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { fields } from '@core/records/fields';
import { PricePipe } from '@core/pipes/price.pipe';
import { StateService } from '@core/state/state.service';
import { FORM } from '@core/ui/form';
import type { ServiceType } from '../service-cate.service';
import type { SoldItem } from './sold-item';

addIcons({ alertCircle });

/**
 * The switch for selling an item in the online store. If the business can't take online payments, it stays
 * off and says why.
 */
@Component({
  selector: 'app-services-allow-online-purchasing-control',
  imports: [FORM, IonIcon, PricePipe],
  template: `
    @if (notAllowPurchase()) {
      <app-field label="Allow online purchasing" [isShort]="true" (click)="explain()">
        <input type="checkbox" class="switch" role="switch" disabled />
        @if (notAllowPurchaseMsg()) {
          <p slot="under" class="warning" role="alert">
            <ion-icon name="alert-circle" />{{ notAllowPurchaseMsg() }}
          </p>
        }
      </app-field>
    } @else {
      <app-switch-field label="Allow online purchasing" [(isOn)]="fields().allow_purchase" />
    }
    @if (hasUpFront()) {
      <app-switch-field
        [label]="
          'Allow clients to pay upfront the full membership price ' + (item().upFrontPrice | price) + '?'
        "
        [(isOn)]="fields().allow_once_off_purchase"
      />
    }
  `,
  styles: `
    /* Without this, a disabled input swallows the tap that shows the reason. */
    input:disabled {
      pointer-events: none;
    }

    .warning {
      padding: 0 var(--side) 14px 0;
    }
  `,
})
export class ServicesAllowOnlinePurchasingControl {
  readonly #state = inject(StateService);

  readonly service = input.required<WritableSignal<SoldItem>>();
  readonly type = input.required<ServiceType>();
  readonly notAllowPurchase = input(false);

  /**
   * The input holds a signal, so the first call gets that signal and the second its value. Both
   * are tracked, so this follows a new record as well as a new signal.
   */
  protected readonly item = computed(() => this.service()());
  protected readonly fields = computed(() => fields(this.service()));
  protected readonly notAllowPurchaseMsg = signal('');
  protected readonly hasUpFront = computed(() => {
    const { allow_purchase, upFrontPrice } = this.item();
    return this.type() === ServiceConstants.MEMBERSHIP_TYPE && allow_purchase && upFrontPrice;
  });

  protected explain(): void {
    const user = this.#state.globalState.user();
    // With either integration enabled, the message would be untrue: a business with just PayPal
    // can't sell a paid membership online, yet it has an integration.
    if (user?.has_clientpay_no_paypal || user?.has_paypal_clientpay) return;
    this.notAllowPurchaseMsg.set('First you need to enable an online payment integration');
  }
}
