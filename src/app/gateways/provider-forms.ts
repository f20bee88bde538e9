import type { Type } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import type { ModalInputs, ModalResult } from '@core/feedback/modal.service';
import { debitsuccessForm, ezidebitForm, gocardlessSetting, paysmartForm } from './client-gateway-settings';
import type { BuyItem } from './client-pay';
import type { GatewayRequests } from './gateway-requests';

/** The signed-in client, and the provider's data about their payment method. */
export interface Payer {
  readonly clientId: string;
  readonly first: string;
  readonly last: string;
  readonly data: ServerRecord;
  readonly buyItem?: BuyItem;
}

interface ProviderForm<C extends object> {
  readonly load: () => Promise<Type<C>>;
  /** The form's inputs when a client opens it to pay. Use `requests` for data that `payer` doesn't contain. */
  readonly inputs: (payer: Payer, requests: GatewayRequests) => ModalInputs<C> | Promise<ModalInputs<C>>;
}

const form = <C extends object>(provider: ProviderForm<C>) => provider;

const readGocardless = async (clientId: string, requests: GatewayRequests) =>
  gocardlessSetting(payloadOf(await lastValueFrom(requests.getClientGoCardless(clientId))));

/**
 * The forms for adding a card or bank account, by gateway. Each is a modal that closes with `stored` after saving, with
 * `purchased` if it has also bought the item, or with undefined if the client cancelled. See `stripe/` for an example.
 */
export const PROVIDER_FORMS = {
  [Gateway.STRIPE]: form({
    load: async () => (await import('./stripe/stripe-form.component')).PaymentGatewayStripeFormComponent,
    inputs: ({ clientId, data }) => ({ clientId, publicKey: String(data['stripe_publishable_key']) }),
  }),
  [Gateway.GOCARDLESS]: form({
    load: async () =>
      (await import('./gocardless/gocardless-form.component')).PaymentGatewayGocardlessFormComponent,
    inputs: async ({ clientId }, requests) => ({
      clientId,
      settings: await readGocardless(clientId, requests),
    }),
  }),
  [Gateway.STRIPE_GOCARDLESS]: form({
    load: async () =>
      (await import('./stripe-gocardless/stripe-gocardless-form.component'))
        .PaymentGatewayStripeGocardlessFormComponent,
    inputs: async ({ clientId, data }, requests) => ({
      clientId,
      stripeSetting: { stripe_publishable_key: String(data['stripe_publishable_key']) },
      gocardlessSetting: await readGocardless(clientId, requests),
    }),
  }),
  [Gateway.EZIDEBIT]: form({
    load: async () =>
      (await import('./ezidebit/ezidebit-form.component')).PaymentGatewayEzidebitFormComponent,
    inputs: ({ clientId, first, last, data }) => ({
      clientId,
      clientFirst: first,
      clientLast: last,
      settings: ezidebitForm(data),
    }),
  }),
  [Gateway.DEBITSUCCESS]: form({
    load: async () =>
      (await import('./debitsuccess/debitsuccess-form.component')).PaymentGatewayDebitsuccessFormComponent,
    inputs: ({ clientId, data, buyItem }) => ({ clientId, settings: debitsuccessForm(data), buyItem }),
  }),
  [Gateway.PAYSMART]: form({
    load: async () =>
      (await import('./paysmart/paysmart-form.component')).PaymentGatewayPaysmartFormComponent,
    inputs: ({ clientId, data, buyItem }) => ({ clientId, settings: paysmartForm(data), buyItem }),
  }),
};

export type FormName = keyof typeof PROVIDER_FORMS;
type FormOf<N extends FormName> = InstanceType<Awaited<ReturnType<(typeof PROVIDER_FORMS)[N]['load']>>>;
export type FormInputs<N extends FormName> = ModalInputs<FormOf<N>>;
export type FormResult<N extends FormName> = ModalResult<FormOf<N>> | undefined;
