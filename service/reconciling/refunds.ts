import { PaymentTypeConstants } from '../../src/app/finances/payment-type.constants.ts';
import { clientProducts } from '../catalogue/product-record.ts';
import { SELLS } from '../catalogue/sold.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag } from '../core/values.ts';
import { events } from '../events/event-record.ts';
import { mayEdit } from '../events/event-rights.ts';
import { fillPlaces, takeOff } from '../events/places.ts';
import { titleOf } from '../events/settle.ts';
import { charges, payments, received, removeCharge } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { bookAsked } from '../finances/whose-money.ts';
import { saveMembership } from '../packages/membership-periods.ts';
import { clientMemberships, clientPackages, isRunning } from '../packages/records.ts';

/** What a payment was taken for, while the client still has it. */
interface Sold {
  readonly name: string;
  /** Takes it back: it gives nothing more, and isn't owed again. */
  readonly end: () => void;
}

function soldWith(context: Context, payment: Stored<Payment>): Sold | undefined {
  return (context.allowed(SELLS) ? serviceSold(context, payment) : undefined) ?? placeSold(context, payment);
}

function serviceSold(context: Context, { charge_id }: Payment): Sold | undefined {
  if (!charge_id) return undefined;
  const isIt = (held: { readonly charge_id: string | null }) => held.charge_id === charge_id;
  const [pack] = clientPackages(context).where((held) => isIt(held) && !held.deleted);
  if (pack)
    return {
      name: pack.name,
      end: () => {
        const type = isRunning(pack) ? 'cancelled' : pack.type;
        const ended = { type, deleted: 1, renew: 0, charge_id: null, instalments: [] } as const;
        clientPackages(context).change(pack.id, ended);
        removeCharge(context, charge_id);
      },
    };
  const charge = charges(context).find(charge_id);
  const [membership] = clientMemberships(context).where(
    (held) => (isRunning(held) || charge !== undefined) && (isIt(held) || held.periods.some(isIt)),
  );
  if (membership)
    return {
      name: membership.membership_name,
      end: () => {
        const ended = { type: 'cancelled', pause_date_from: null, pause_date_to: null } as const;
        if (isRunning(membership)) saveMembership(context, membership, ended);
        removeCharge(context, charge_id);
      },
    };
  const [product] = clientProducts(context).where(isIt);
  if (product)
    return {
      name: product.name,
      end: () => {
        clientProducts(context).remove(product.id);
        removeCharge(context, charge_id);
      },
    };
  // Of a client who was removed the books alone still know.
  return charge && { name: charge.description, end: () => removeCharge(context, charge_id) };
}

function placeSold(context: Context, { id }: Stored<Payment>): Sold | undefined {
  for (const event of events(context).all()) {
    const place = event.bookings.find(({ payment_id }) => payment_id === id);
    if (!place) continue;
    if (place.is_reconciled || !mayEdit(context, event)) return undefined;
    return {
      name: titleOf(context, event),
      end: () => void fillPlaces(context, takeOff(context, event, [place])),
    };
  }
  return undefined;
}

export const refunds: Area = {
  codes: {
    payment_refund: {
      needs: TAKES_MONEY,
      set: (request, context) => {
        const payment = bookAsked(context, payments, request['payment_id']);
        if (!PaymentTypeConstants.REFUNDABLE.includes(payment.type) || payment.refunded || !received(payment))
          throw refuse("This payment can't be refunded.");
        const sold = soldWith(context, payment);
        if (sold && request['end_sold'] === 'ask')
          return { error: 'Please say whether the client keeps what this was paid for.', sold: sold.name };
        payments(context).change(payment.id, { refunded: 1, refunded_amount: payment.amount });
        if (flag(request['end_sold'])) sold?.end();
        return undefined;
      },
    },
  },
};
