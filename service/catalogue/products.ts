/*
 * Manages the products in the catalogue and those that clients hold, including sales, removals and
 * the order of items. A sale goes from `assignProduct` through `costOf`, which checks the promo
 * code and sets the price, to `sellProduct`, which stores the holding and its charge. Clients'
 * products are kept apart from the catalogue, so `heldProduct` joins the two when they are read.
 */
import { ProductConstants, ServiceConstants } from '../../src/app/core/constants/catalogue.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayText } from '../core/dates.ts';
import { byMode, ofClient, recordFor, writesTo } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { countOf, fieldsOf, flag, longText, moneyOf, parsePrice, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { currentPrices, removeCharge } from '../finances/ledger.ts';
import { costOf } from './discounts.ts';
import { clientProducts, products } from './product-record.ts';
import type { ClientProduct } from './product-record.ts';
import { sellProduct } from './product-sale.ts';
import { SELL_PERMISSION, sellOnce, readSoldFields, itemsOf, SOLD_TYPES } from './sold.ts';
import type { Sale } from './sold.ts';

const SERVICES = TrainerConstants.SERVICES_PERMISSION;

export const catalogueProducts: Area = {
  codes: {
    services_products: {
      needs: [SERVICES, SELL_PERMISSION],
      get: (_request, context) => itemsOf(context, ServiceConstants.PRODUCT_TYPE, products(context)),
    },
    service_product: {
      needs: SERVICES,
      ...writesTo(products, {
        // A save builds the whole product from the request: a missing price becomes 0, for
        // example. The photo is the exception and is carried over from the stored product.
        values: (request, context, before) => ({
          ...readSoldFields(request, context, ServiceConstants.PRODUCT_TYPE, before),
          photo: before?.photo ?? null,
          description: longText(request['description']),
          product_price: 'product_price' in request ? parsePrice(request['product_price']) : 0,
          increase_client_balance: flag(request['increase_client_balance']),
        }),
        saved: ({ id }) => ({ success: true, id }),
        // The photo is a separate file, which would otherwise stay behind without its product.
        removed: ({ photo }, context) => context.service.files.remove(photo),
      }),
    },
    assign_product: {
      needs: SELL_PERMISSION,
      set: sellOnce(ServiceConstants.PRODUCT_TYPE, assignProduct),
    },
    client_products: {
      needs: TrainerConstants.CLIENTS_PERMISSION,
      get: ofClient(clientProducts, heldProduct),
    },
    product_management: {
      // Removing a product from a client only takes access to clients. Selling one takes its own right.
      needs: [TrainerConstants.CLIENTS_PERMISSION, SELL_PERMISSION],
      set: byMode({
        [ProductConstants.MANAGE_DELETE_MODE]: (request, context) => {
          // The holding is read before it is removed, because its `charge_id` is still needed to
          // take back the charge.
          const holding = recordFor(context, clientProducts, request['store_product_client_id']);
          clientProducts(context).remove(holding.id);
          removeCharge(context, holding.charge_id);
        },
      }),
    },
    service_sort_order: { needs: SERVICES, set: sortItems },
  },
};

function sortItems(request: Fields, context: Context): void {
  // The request uses the plural, so 'products' finds the type 'product'. The name of the
  // collection then comes from the list of types and never directly from the request.
  const kind = SOLD_TYPES.find((type) => `${type}s` === request['name']);
  if (!kind) throw refuse('Unknown kind of service.');
  const items = context.collection<{ order: number }>(kind);
  // Anything but an array counts as an empty list and changes nothing.
  for (const entry of Array.isArray(request['data']) ? request['data'] : []) {
    const { id, order } = fieldsOf(entry);
    // A colleague may have removed it since.
    if (items.find(id)) items.change(id, { order: countOf(order) });
  }
}

function assignProduct(request: Fields, context: Context, sale: Sale): Stored<ClientProduct> {
  const product = products(context).get(request['product_id']);
  const custom = fieldsOf(request['custom_fields']);
  // A price given for this sale replaces the catalogue's, and the discount is then taken off that:
  // 20 less 10% is sold at 18.
  const price = moneyOf(custom['product_price'], product.product_price);
  // A promo code that doesn't apply throws here, before the sale or its charge is stored.
  const { owing: product_price, discount_id } = costOf(price, product, custom, context);
  return sellProduct(context, product, {
    ...sale,
    name: text(custom['name']) || product.name,
    description: 'description' in custom ? longText(custom['description']) : product.description,
    product_price,
    discount_id,
  });
}

/** Converts clients' products to the format of the catalogue, but with the id of the sale. Create it once for a whole list. */
export function heldProduct(context: Context): (holding: Stored<ClientProduct>) => object {
  // The prices are prepared once here and shared by all holdings that the returned function
  // converts.
  const priceFor = currentPrices(context);
  return ({ id, product_id, name, description, product_price, charge_id, assigned }) => {
    // The product may have been removed from the catalogue since the sale. Spreading `undefined`
    // then adds nothing, and the name, description and price still come from the holding.
    const product = products(context).find(product_id);
    // The order matters: the holding's values must follow the product's, or the result would have
    // the catalogue's id and price.
    return {
      ...product,
      photo: product?.photo ?? null,
      id,
      name,
      description,
      product_price: priceFor(charge_id, product_price),
      assigned: dayText(assigned),
    };
  };
}
