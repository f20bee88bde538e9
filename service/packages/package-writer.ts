import { markup } from '../../src/app/core/records/markup.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { omit } from '../core/values.ts';
import { payTypeFor } from '../finances/stored-ways.ts';
import { accountOf } from '../finances/whose-money.ts';
import { comingUses, packageCredits } from './credits.ts';
import { amountsToCollect } from './falling-due.ts';
import { clientPackages, isInParts } from './records.ts';
import type { ClientPackage } from './records.ts';
import { partsText, soldTerms } from './renewal.ts';

/** Turns clients' packages into what the app reads; made once for a whole list. */
export function packageWriter(context: Context) {
  const now = timeOf(context.now);
  const sales = clientPackages(context).where(({ discount_id }) => discount_id !== null);
  return (held: Stored<ClientPackage>) => ({
    ...omit(held, 'uses', 'instalments', 'charge_id', 'renewed_as', 'comes_again'),
    client_name: fullName(context.clients.get(held.client_id)),
    date_added: held.created,
    package_count_sessions: held.count_sessions,
    package_count_classes: held.count_classes,
    booked: comingUses(held, now),
    count_sessions_leave: packageCredits(held, false),
    count_classes_leave: packageCredits(held, true),
    text_for_collect_pay_for_auto_renew: renewalText(context, held),
    renew_make_payment: renewalText(context, held),
    restore_note: restoreNote(context, held),
    rest_to_collect: restToCollect(context, held),
    count_using_discount: sales.filter(
      ({ client_id, discount_id }) => client_id === held.client_id && discount_id === held.discount_id,
    ).length,
  });
}

/** What its client can have taken again, from what is stored by now. */
export function restToCollect(context: Context, held: Stored<ClientPackage>): number {
  const { id: item_id, client_id, instalments } = held;
  const isStopped = held.was_collected && isInParts({ ...held, was_collected: 0 });
  if (!isStopped || accountOf(context, client_id) !== context.clientId || !payTypeFor(context, client_id))
    return 0;
  const dues = instalments.map((due) => ({ ...due, item_id }));
  return addMoney(...amountsToCollect(context, client_id, dues).map((amount) => amount ?? 0));
}

/** What is taken again once the package is brought back. */
function restoreNote(context: Context, held: ClientPackage): string {
  const left = addMoney(...held.instalments.map(({ amount }) => amount));
  return left && !held.was_collected && !isInParts(held)
    ? markup`What is still owed for it, up to <b>${context.price(left)}</b>, is then taken from what the client has stored.`
    : '';
}

/** How the next one is paid that it is given anew as. */
function renewalText(context: Context, held: ClientPackage): string {
  const { client_id, renew, renewal_payments: count, renewal_period } = held;
  if (!renew || !count) return '';
  const { name, price } = soldTerms(held);
  // The card shows the name and price of this one, e.g. of a free one that took over the renewal.
  const isSame = name === held.name && price === held.owing;
  const renewals = isSame
    ? 'Renewals are'
    : markup`Renews as <b>${name}</b> for <b>${context.price(price)}</b>,`;
  if (payTypeFor(context, client_id) === null)
    return `${renewals} paid by hand, as nothing is stored to pay with.`;
  const stored = context.isClient ? 'what you have stored' : 'what the client has stored';
  return count === 1
    ? `${renewals} paid from ${stored}.`
    : `${renewals} paid in ${partsText(count, renewal_period)} from ${stored}.`;
}
