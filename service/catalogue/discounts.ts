import { percentOff } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { idOf, priceIn, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { promoCodes, SOLD_TYPES } from './sold.ts';
import type { PromoCode } from './sold.ts';

/** A promo code that a client has typed, and that was right. */
interface KnownCode {
  readonly client_id: string;
  readonly discount_id: string;
}

const knownCodes = (context: Context): Collection<KnownCode> => context.collection('known_promo_code');

interface Sold {
  /** The codes that it takes. */
  readonly discounts_ids: readonly string[];
}

const isTyped = ({ promocode }: PromoCode, typed: unknown) =>
  promocode.toLowerCase() === text(typed).toLowerCase();

/**
 * The discount that a sale asks for, if there is one. Staff choose it from the list; a client has to know its code, now or
 * when it was checked, as ids can be counted up.
 */
export function discountOn(service: Sold, request: Fields, context: Context): Stored<PromoCode> | null {
  const id = idOf(request['discount_id']);
  if (!id) return null;
  const code = service.discounts_ids.includes(id) ? promoCodes(context).find(id) : undefined;
  if (!code || (context.isClient && !isTyped(code, request['discount_code']) && !isKnown(context, id)))
    throw refuse("This discount code doesn't apply here.");
  return code;
}

const isKnown = (context: Context, id: string) =>
  knownCodes(context).where(
    ({ client_id, discount_id }) => client_id === context.clientId && discount_id === id,
  ).length > 0;

/** Tells a client what a code takes off something in the store. */
export function checkCode(request: Fields, context: Context): object {
  const type = SOLD_TYPES.find((each) => each === request['mode']);
  const items = context.collection<Sold & { readonly allow_purchase: 0 | 1 }>(type ?? '');
  const item = items.find(request['item_id']);
  const codes = item?.allow_purchase ? item.discounts_ids.map((id) => promoCodes(context).find(id)) : [];
  const code = codes.find((each) => each && isTyped(each, request['promocode']));
  if (!code) return { fail: 'Invalid code, please try again or contact your trainer' };
  if (!isKnown(context, code.id))
    knownCodes(context).add({ client_id: context.clientId ?? '', discount_id: code.id });
  return { success: `Discount ${code.discount}%`, discount: code.discount, discount_id: code.id };
}

/** What a service costs this client: the price typed in for the sale, less the discount of the code that was chosen. */
export function priceOf(
  custom: Fields,
  service: { readonly discounts_ids: readonly string[] },
  context: Context,
) {
  const price = priceIn(custom['owing']);
  const code = discountOn(service, custom, context);
  const subscription_discount = code?.discount ?? 0;
  const owing = percentOff(price, subscription_discount);
  return { price, owing, discount_id: code?.id ?? null, subscription_discount };
}
