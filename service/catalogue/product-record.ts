import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';
import type { Sale, Sold } from './sold.ts';

export interface Product extends Sold {
  readonly description: string;
  readonly photo: string | null;
  readonly product_price: number;
  /** Tops up the client's balance instead of being sold. */
  readonly increase_client_balance: 0 | 1;
}

/** A product that a client has, at the price and under the name that it was given with. */
export interface ClientProduct extends Sale {
  readonly product_id: string;
  readonly name: string;
  readonly description: string;
  readonly product_price: number;
  readonly assigned: string;
  /** The code that it was cheaper with. */
  readonly discount_id?: string | null;
  readonly charge_id: string | null;
}

export const products = (context: Context): Collection<Product> => context.collection('product');
export const clientProducts = (context: Context): Collection<ClientProduct> =>
  context.collection('client_product');
