import { Component, input, model } from '@angular/core';
import type { PromoCodeModel } from '../promo-codes/promo-code.model';
import type { ServiceType } from '../service-cate.service';
import type { SoldItem } from './sold-item';

/** Whether clients may buy an item in the online store, under which address, and with which promo codes. */
@Component({
  selector: 'app-services-purchasing-control',
  template: ``,
})
export class ServicesPurchasingControl<T extends SoldItem> {
  readonly service = model.required<T>();
  readonly type = input.required<ServiceType>();
  readonly promoCodes = model<readonly PromoCodeModel[]>([]);
}
