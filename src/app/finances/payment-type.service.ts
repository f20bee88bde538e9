import { Injectable } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { CachedList } from '@core/data/cached-list';
import { UserModel } from '@core/session/user.model';
import { PaymentTypeModel } from './payment-type.model';

type Types = readonly PaymentTypeModel[];

interface TypeOptions {
  readonly excludeClientpayTypes?: boolean;
  /** The type of the client's stored payment method. No other stored type is offered. */
  readonly forceClientpayType?: string | null;
}

const SHORT_TITLES = new Map<string, string>(
  Object.entries({
    [Gateway.STRIPE]: 'Card',
    [Gateway.GOCARDLESS]: 'GoCardless Bank Account',
    [Gateway.CLIENT_EZIDEBIT_CREDIT_CARD_TYPE]: 'Ezidebit Card',
    [Gateway.CLIENT_EZIDEBIT_BANK_ACCOUNT_TYPE]: 'Ezidebit Bank Account ',
    [Gateway.CLIENT_DEBITSUCCESS_CREDIT_CARD_TYPE]: 'Debitsuccess Card',
    [Gateway.CLIENT_DEBITSUCCESS_BANK_ACCOUNT_TYPE]: 'Debitsuccess Bank Account',
  }),
);

/** The payment types that the business accepts. */
@Injectable({ providedIn: 'root' })
export class PaymentTypeService extends CachedList<PaymentTypeModel> {
  protected readonly code = PaymentTypeModel.CODE;
  protected readonly record = PaymentTypeModel;
  protected override readonly period = AppConstants.TIME_REFRESH_10MINS;
  protected override readonly defaultEntry = PaymentTypeModel.DEFAULT;

  /** Businesses of the partner brand can only use its own payment provider. */
  override async getAll(): Promise<Types> {
    const types = await super.getAll();
    const isPartner = this.state.brand().name === UserModel.HALVORSUND_BRAND_NAME;
    return isPartner ? types.filter(({ value }) => value?.includes('debitsuccess_')) : types;
  }

  async getByValue(value: string | null | undefined): Promise<PaymentTypeModel | undefined> {
    return (await this.getAll()).find((type) => type.value === value);
  }

  /** "No payment type", then the types to choose from. */
  async getPaymentTypes({ excludeClientpayTypes, forceClientpayType }: TypeOptions = {}): Promise<Types> {
    const types = await this.getAllWithDefault();
    if (excludeClientpayTypes) return offered(types);
    return forceClientpayType ? offered(types, forceClientpayType) : types;
  }

  /** The types to choose from for payments collected later. Clients with Debitsuccess can't use any other type. */
  async getByClientpayType(client: { readonly force_clientpay_type?: string | null }): Promise<Types> {
    const stored = client.force_clientpay_type;
    const types = await this.getAllWithDefault();
    return stored?.startsWith('debitsuccess_')
      ? types.filter(({ value }) => !value || value === stored)
      : offered(types, stored);
  }

  async getClientPaymentTypes(): Promise<Types> {
    return (await this.getAll()).filter(({ value }) => PaymentTypeModel.isClientPayType(value));
  }

  getClientpayTitle(value: string): string | undefined {
    return SHORT_TITLES.get(value);
  }
}

/** Types recorded by hand, and the client's stored payment method. Paysmart doesn't take single payments. */
export function offered(types: Types, stored?: string | null): Types {
  const own = stored?.includes(Gateway.PAYSMART) ? null : stored;
  return types.filter(({ value }) => !PaymentTypeModel.isClientPayType(value) || value === own);
}
