import { produce } from 'immer';
import type { ServerRecord } from '@core/data/reply';
import { toBit } from '@core/records/numbers';
import { isEmpty, isNull } from '@core/records/texts';
import { ProductModel } from '../product.model';
import { categoriesOf, isLimitMissing, toSaveSold } from '../purchasing-control/sold-item';

/** A new product gets the category of the open list. */
export const toForm = (product = new ProductModel(), openCategory: string | null = null): ProductModel =>
  new ProductModel({ ...product, ...categoriesOf(product, openCategory) });

/** Top-ups are paid in full, so promo codes are switched off. */
export const withTopUp = (product: ProductModel, isTopUp: boolean): ProductModel =>
  produce(product, (draft) => {
    Object.assign(draft, { increase_client_balance: isTopUp, disableAllowDisccount: isTopUp });
    if (isTopUp) Object.assign(draft, { allowDiscount: false, allowLimitDisccountPerClient: false });
  });

/** The required fields that are still empty. */
export const missing = (product: ProductModel) => ({
  name: isEmpty(product.name),
  product_price: isNull(product.product_price),
  allow_limit_discount: isLimitMissing(product),
});

/** The photo of a new product, uploaded once the product has an id. Empty for existing products. */
export const unsavedPhotoOf = ({ id, photo }: ProductModel): string => (id ? '' : (photo ?? ''));

/** The record in the format that the server expects. */
export const toSave = (product: ProductModel): ServerRecord => ({
  id: product.id,
  name: product.name,
  description: product.description,
  product_price: product.product_price,
  increase_client_balance: toBit(product.increase_client_balance),
  payment_category_id: product.payment_category_id,
  service_category_id: product.service_category_id,
  ...toSaveSold(product),
});

/** The request for selling the product to a client, possibly with another name and price. */
export const toAssign = (product: ProductModel, client_id?: string, discount_id?: string): ServerRecord => ({
  client_id,
  product_id: product.id,
  custom_fields: {
    name: product.name,
    description: product.description,
    product_price: product.product_price,
    ...(discount_id && { discount_id }),
  },
});
