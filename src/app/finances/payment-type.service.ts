import { Injectable } from '@angular/core';
import { AppConstants } from '@core/constants/app.constants';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { CachedList } from '@core/data/cached-list';
import { UserModel } from '@core/session/user.model';
import { PaymentTypeModel } from './payment-type.model';

type Types = readonly PaymentTypeModel[];

interface TypeOptions {
  readonly excludeClientpayTypes?: boolean;
  /** What the client has stored to pay with: of those types, the only one that is offered. */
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

/** How the business takes payments. */
@Injectable({ providedIn: 'root' })
export class PaymentTypeService extends CachedList<PaymentTypeModel> {
  protected readonly code = PaymentTypeModel.CODE;
  protected readonly record = PaymentTypeModel;
  protected override readonly period = AppConstants.TIME_REFRESH_10MINS;
  protected override readonly defaultEntry = PaymentTypeModel.DEFAULT;

  /** The partner brand's businesses take money through its own provider alone. */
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

  /** The same for what a client pays later; who pays through Debitsuccess pays by nothing else. */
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

/** All that are written down by hand, and what the client has stored. Paysmart takes no single payments. */
export function offered(types: Types, stored?: string | null): Types {
  const own = stored?.includes(Gateway.PAYSMART) ? null : stored;
  return types.filter(({ value }) => !PaymentTypeModel.isClientPayType(value) || value === own);
}
