import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';
import type { Sale, Sold } from './sold.ts';

export interface Product extends Sold {
  readonly description: string;
  readonly photo: string | null;
  readonly product_price: number;
  /** Whether it adds to the client's balance instead of being charged. */
  readonly increase_client_balance: 0 | 1;
}

/** A client's product, with the name and price at the time of the sale. */
export interface ClientProduct extends Sale {
  readonly product_id: string;
  readonly name: string;
  readonly description: string;
  readonly product_price: number;
  readonly assigned: string;
  /** The promo code used for the sale. */
  readonly discount_id?: string | null;
  readonly charge_id: string | null;
}

export const products = (context: Context): Collection<Product> => context.collection('product');
export const clientProducts = (context: Context): Collection<ClientProduct> =>
  context.collection('client_product');
