/*
 * Serves a client's Direct Debit screens: the settings for the business's country, the bank's
 * name, storing or removing a bank account, and a link to the mandate PDF. The country picks a
 * scheme, and the scheme decides labels, checkboxes and how an account number is read from the
 * request. An account is kept as a payment method whose `extra` holds contact details, bank data
 * and the day it was stored. gocardlessData reads these back to build its reply, so the names
 * written by storeAccount and read there must stay the same.
 */
import { addDays, subDays } from 'date-fns';
import { html } from 'hono/html';
import { CountryModel } from '../../src/app/core/constants/country.constants.ts';
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import type { Area, Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { ORIGIN_PLACEHOLDER } from '../core/files.ts';
import { page } from '../core/page.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { fieldsOf, omit, pick, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { FOR_CLIENTS, requestedPayer, paymentMethodsOf } from '../finances/stored-payment-methods.ts';
import type { PaymentMethod } from '../finances/stored-payment-methods.ts';
import { contractPdf } from './stand-ins.ts';
import { endOf, requiredText, removePaymentMethods, storePaymentMethod } from './gateway-payment-methods.ts';

const { GOCARDLESS, GOCARDLESS_SCHEME: SCHEME } = Gateway;
const UNITED_KINGDOM = '826';
const GUARANTEE = '/direct-debit-guarantee';
const MANDATE = '/pts/gocardless/mandate/';
const SIGN = `<svg xmlns="http://www.w3.org/2000/svg" width="240" height="80" viewBox="0 0 120 40">
  <rect width="120" height="40" rx="6" fill="#e2e5ea"/>
  <text x="60" y="25" text-anchor="middle" font-family="sans-serif" font-size="14" font-weight="700" fill="#2e3947">Direct Debit</text>
</svg>`;

/**
 * Looks the country id up as an object key. A country without an entry falls back to the euro
 * zone, and so gets the IBAN label and neither confirmation checkbox.
 */
const schemeOf = ({ country_id }: Context['business']) =>
  ({
    [CountryModel.NEW_ZEALAND]: SCHEME.NEW_ZEALAND,
    [UNITED_KINGDOM]: SCHEME.UK,
    '36': SCHEME.AUSTRALIA,
  })[country_id] ?? SCHEME.EURO_ZONE;

/** Days a bank needs to set up a mandate. */
const BANK_DAYS = 3;

/**
 * Compares days as text, so it relies on dayOf giving days whose text order is their date order.
 * With BANK_DAYS at 3, an account stored on the 10th is pending on the 12th, because 10 is later
 * than 9, and active from the 13th, when both sides are the 10th.
 */
const mandateStatus = ({ now }: Context, { extra }: PaymentMethod) =>
  text(extra['since']) > dayOf(subDays(now, BANK_DAYS)) ? 'pending_submission' : 'active';

/** The client's data at GoCardless, and the settings for the business's country. */
function gocardlessData(context: Context, clientId: string): object {
  const client = context.clients.get(clientId);
  const contact = pick(client, 'email', 'phone1', 'phone2', 'address', 'city', 'zip');
  const scheme = schemeOf(context.business);
  // Takes the first stored method, or undefined before an account is added. The reply then falls
  // back to the client's own name and contact fields, and gocardless_info is undefined.
  const [method] = paymentMethodsOf(context, clientId, GOCARDLESS);
  return {
    scheme,
    client: { ...contact, ...fieldsOf(method?.extra['contact']) },
    show_account_holder_name: 1,
    account_holder_name: method?.account?.account_name ?? fullName(client),
    account_number_text: scheme === SCHEME.EURO_ZONE ? 'IBAN' : 'Account number',
    show_confirm_multi_account_checkbox: scheme === SCHEME.AUSTRALIA || scheme === SCHEME.NEW_ZEALAND ? 1 : 0,
    show_confirm_checkbox: scheme === SCHEME.UK ? 1 : 0,
    confirm_modal_title: 'Confirm your details',
    guarantee_url: GUARANTEE,
    tooltip_pt_info: `${context.business.business_name}, ${context.business.phone}`,
    direct_debit_gc_id_label: scheme === SCHEME.UK ? 'Service user number' : 'Creditor id',
    show_privacy_notice: 1,
    uk_already_setup_dd_text: 'Your Direct Debit is set up and protected by the guarantee.',
    business_name: context.business.business_name,
    creditor_info: { gc_cr_id: '507604', gc_name: 'GoCardless', reference: `KV-${clientId}` },
    // What falls due is collected from tomorrow on, even if the bank is still setting up the mandate.
    next_possible_charge_date: dayOf(addDays(context.now, 1)),
    gocardless_info: method && {
      ...omit(method.extra, 'contact', 'since'),
      mandate_status: mandateStatus(context, method),
      reference: `KV-${method.id}`,
    },
  };
}

/**
 * Each pattern looks at the first digit alone. Together they cover all ten digits without overlap,
 * so their order doesn't matter.
 */
const BANKS: readonly (readonly [start: RegExp, name: string])[] = [
  [/^0/, 'Harbour Bank'],
  [/^[1-5]/, 'Southern Mutual'],
  [/^[6-9]/, 'Credit Union of the Coast'],
];
/**
 * Gives undefined for an empty code or one that starts with a letter. For example, "062000" gives
 * Harbour Bank and "312" Southern Mutual.
 */
const bankName = (code: string) => BANKS.find(([start]) => start.test(code))?.[1];

/** Contact fields for the provider, which may differ from the client's own. Maps fields of the client to those of the request. */
const CONTACT = {
  email: 'client_email',
  phone1: 'phone_number',
  address: 'address',
  city: 'city',
  zip: 'zip',
} as const;

/**
 * Blank fields are dropped rather than stored as empty, because gocardlessData spreads this
 * contact over the client's own data. A blank would otherwise hide the client's value.
 */
const contactIn = (request: Fields): Fields =>
  Object.fromEntries(
    Object.entries(CONTACT)
      .map(([field, name]) => [field, text(request[name])])
      .filter(([, value]) => value),
  );

/**
 * Handles both adding and replacing an account, so the two codes accept the same fields.
 */
const storeAccount: Handler = (request, context) => {
  const { id: client_id } = requestedPayer(context, request);
  const refusal = 'Your bank has declined this account.';
  const isNewZealand = schemeOf(context.business) === SCHEME.NEW_ZEALAND;
  // New Zealand's form sends the number in two parts, both required. They are joined first so that
  // endOf gets one whole number.
  const account_no = isNewZealand
    ? endOf(requiredText(request['account_number1']) + requiredText(request['account_number2']), refusal)
    : endOf(request['account_number'], refusal);
  // Some forms send the branch whole and others in two halves, so "062" and "000" become "062000".
  const branch = text(request['branch_code']) || text(request['bsb1']) + text(request['bsb2']);
  const bank_code = text(request['bank_code']);
  // Both `account` and `extra` get the number as endOf returned it, not as it was typed. The bank
  // is named by its own code if there is one, else by the branch. For New Zealand the two are
  // joined, so "01" and "0902" are kept as "010902". Setting `since` to today makes mandateStatus
  // report the new mandate as pending.
  storePaymentMethod(context, {
    client_id,
    gateway: GOCARDLESS,
    account: { account_name: text(request['account_holder_name']), account_no, bsb: branch },
    extra: {
      contact: contactIn(request),
      since: dayOf(context.now),
      account_number: account_no,
      bank_code,
      bank_name: bankName(bank_code || branch),
      branch_code: isNewZealand ? bank_code + branch : branch,
    },
  });
};

export const gocardless: Area = {
  codes: {
    gc_get_setting_for_scheme: {
      ...FOR_CLIENTS,
      get: (request, context) => gocardlessData(context, requestedPayer(context, request).id),
    },
    gc_get_bank_name: {
      ...FOR_CLIENTS,
      // The branch code takes precedence, and the account number is used if it is blank. An IBAN
      // starts with letters, so it finds no bank and bank_name is undefined.
      get: ({ branch_code, account_number }: Fields) => ({
        bank_name: bankName(text(branch_code) || text(account_number)),
      }),
    },
    gc_get_mandate_pdf: {
      ...FOR_CLIENTS,
      get: (request, context) => {
        const [method] = paymentMethodsOf(context, requestedPayer(context, request).id, GOCARDLESS);
        if (!method) throw refuse('There is no mandate.');
        // The path must match the route under `downloads`, which accepts digits alone as the id.
        // Both are built from MANDATE to keep them in step.
        return { success: `${ORIGIN_PLACEHOLDER}${MANDATE}${method.id}` };
      },
    },
    gc_add_bank_account: { ...FOR_CLIENTS, set: storeAccount },
    gc_replace_bank_account: { ...FOR_CLIENTS, set: storeAccount },
    gc_delete_bank_account: {
      ...FOR_CLIENTS,
      delete: (request, context) => {
        // This request names the client in `delete_id`, while requestedPayer reads `client_id`, so
        // the value is passed on under that name.
        const { id } = requestedPayer(context, { client_id: request['delete_id'] });
        removePaymentMethods(context, id, GOCARDLESS);
      },
    },
  },
  downloads: {
    [`${MANDATE}:id{[0-9]+}`]: contractPdf('Direct Debit mandate KV-'),
  },
  routes: (app) => {
    app.get(GUARANTEE, (c) =>
      page(
        c,
        'Direct Debit guarantee',
        html`<p>
          If a payment is taken by mistake, your bank refunds it. This page stands in for the provider's own.
        </p>`,
      ),
    );
    // The content type makes browsers draw the SVG although the path ends in .png.
    app.get('/images/direct_debit2x.png', (c) => c.body(SIGN, 200, { 'Content-Type': 'image/svg+xml' }));
  },
};
