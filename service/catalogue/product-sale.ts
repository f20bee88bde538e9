/*
 * Records a sale in three steps that depend on each other: the client's product is stored, the
 * charge is added with its id, and the id of the charge is then written back. That link is what
 * later lets the removal of the product remove its charge.
 */
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { addCharge } from '../finances/ledger.ts';
import { requirePayment } from '../finances/collect.ts';
import { clientProducts } from './product-record.ts';
import type { ClientProduct, Product } from './product-record.ts';

/**
 * Sells a product to a client and charges for it, except for top-ups. Missing values are taken from the
 * catalogue. With `isCollected`, the client's payment method is charged immediately.
 */
export function sellProduct(
  context: Context,
  product: Stored<Product>,
  values: Partial<ClientProduct> & Pick<ClientProduct, 'client_id'>,
  isCollected = false,
): Stored<ClientProduct> {
  // `values` comes last, so a price or name agreed for this sale replaces the catalogue's.
  const holding: ClientProduct = {
    product_id: product.id,
    name: product.name,
    description: product.description,
    product_price: product.product_price,
    assigned: timeOf(context.now),
    charge_id: null,
    ...values,
  };
  const { client_id, product_price: amount, name, assigned: date } = holding;
  const { payment_category_id: category_id, increase_client_balance } = product;
  const { id: item_id } = clientProducts(context).add(holding);
  const charge = { client_id, date, amount, description: name, category_id, item_id };
  const charge_id = increase_client_balance ? null : addCharge(context, charge);
  // A top-up has no charge to settle, so its payment is taken without an `item_id`.
  const isFor = charge_id ? { item_id } : {};
  if (isCollected) requirePayment(context, { client_id, amount, category_id, notes: name, ...isFor });
  return clientProducts(context).change(item_id, { charge_id });
}
