import { Injectable } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { CachedList } from '@core/data/cached-list';
import { PaymentTypeModel } from './payment-type.model';

/** How the business takes payments. */
@Injectable({ providedIn: 'root' })
export class PaymentTypeService extends CachedList<PaymentTypeModel> {
  protected readonly code = PaymentTypeModel.CODE;
  protected readonly record = PaymentTypeModel;
  protected override readonly period = AppConstants.TIME_REFRESH_10MINS;
  protected override readonly defaultEntry = PaymentTypeModel.DEFAULT;

  /** "No payment type", then the types to choose from. */
  async getPaymentTypes({ excludeClientpayTypes = false } = {}): Promise<readonly PaymentTypeModel[]> {
    const types = await this.getAllWithDefault();
    return excludeClientpayTypes
      ? types.filter(({ value }) => !PaymentTypeModel.isClientPayType(value))
      : types;
  }
}
