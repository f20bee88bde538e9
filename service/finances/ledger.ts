import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';

/** What a client owes: a sale, a reconciled booking, a charge typed in by hand. */
export interface Charge {
  readonly client_id: string;
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly date: string;
  readonly amount: number;
  readonly description: string;
  readonly category_id: string;
}

/** What a client has paid. */
export interface Payment {
  readonly client_id: string;
  readonly date: string;
  readonly amount: number;
  readonly category_id: string;
  /** "cash" or another payment type's value. */
  readonly type: string;
  readonly notes: string;
  readonly refunded: 0 | 1;
  readonly refunded_amount: number;
  /** "pending" or "" */
  readonly status: string;
  readonly email_receipt: 0 | 1;
}

export function newPayment(
  values: Partial<Payment> & Pick<Payment, 'client_id' | 'date' | 'amount'>,
): Payment {
  return {
    category_id: '',
    type: 'cash',
    notes: '',
    refunded: 0,
    refunded_amount: 0,
    status: '',
    email_receipt: 0,
    ...values,
  };
}

export const charges = (context: Context): Collection<Charge> => context.collection('charge');
export const payments = (context: Context): Collection<Payment> => context.collection('payment');

export const paidAmount = ({ amount, refunded_amount }: Payment) => addMoney(amount, -refunded_amount);

/** Above 0 the client is in credit, below 0 the client owes. Every screen that shows money goes by this. */
export function balanceOf(context: Context, clientId: string): number {
  const isTheirs = ({ client_id }: { readonly client_id: string }) => client_id === clientId;
  return addMoney(
    ...payments(context)
      .where((payment) => isTheirs(payment) && payment.status !== 'pending')
      .map(paidAmount),
    ...charges(context)
      .where(isTheirs)
      .map(({ amount }) => -amount),
  );
}
