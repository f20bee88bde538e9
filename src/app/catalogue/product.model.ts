import { ProductConstants } from '@core/constants/catalogue.constants';
import { readRecord } from '@core/records/read-record';

/** A product in the catalogue, or one sold to a client. */
export class ProductModel extends ProductConstants {
  declare readonly id?: string;
  declare readonly name?: string;
  declare readonly description?: string;
  declare readonly photo: string;
  declare readonly product_price: number | null;
  declare readonly allow_purchase: boolean;
  declare readonly active_clients: number;
  /** Whether this is a top-up, which adds to the client's balance instead of being charged. */
  declare readonly increase_client_balance: boolean;
  declare readonly discounts_ids: readonly string[];
  declare readonly allow_limit_discount: number;
  /** Empty if the product has no category. */
  declare readonly service_category_id?: string;
  declare readonly payment_category_id?: string;
  declare readonly website_route_store?: string;
  /** The date of the sale. Only set for a client's products. */
  declare readonly assigned?: string;

  /** Switches of the editor. Their initial values are derived from the record. */
  declare readonly allowDiscount: boolean;
  declare readonly allowLimitDisccountPerClient: boolean;
  declare readonly disableAllowDisccount: boolean;

  constructor(data: object = {}) {
    super();
    readRecord(this, data, {
      flags: ['allow_purchase', 'increase_client_balance'],
      wholes: ['active_clients', 'allow_limit_discount'],
      decimals: ['product_price'],
      jsonLists: ['discounts_ids'],
      photos: ['photo'],
    });
    const { allowDiscount, allowLimitDisccountPerClient, disableAllowDisccount } =
      data as Partial<ProductModel>;
    this.allowDiscount = allowDiscount ?? this.discounts_ids.length > 0;
    this.allowLimitDisccountPerClient = allowLimitDisccountPerClient ?? this.allow_limit_discount > 0;
    this.disableAllowDisccount = disableAllowDisccount ?? this.increase_client_balance;
  }
}
