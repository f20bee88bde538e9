import { ProductConstants } from '@core/constants/catalogue.constants';
import { readRecord } from '@core/records/read-record';

/** A product of the catalogue, or one that a client holds. */
export class ProductModel extends ProductConstants {
  declare readonly id?: string;
  declare readonly name?: string;
  declare readonly description?: string;
  declare readonly photo: string;
  declare readonly product_price: number | null;
  declare readonly allow_purchase: boolean;
  declare readonly active_clients: number;
  /** A top-up: buying it credits the client's balance instead of charging for something. */
  declare readonly increase_client_balance: boolean;
  declare readonly discounts_ids: readonly string[];
  declare readonly allow_limit_discount: number;
  /** Empty for a product without a category. */
  declare readonly service_category_id?: string;
  declare readonly payment_category_id?: string;
  declare readonly website_route_store?: string;
  /** When a client got it; set on a client's products only. */
  declare readonly assigned?: string;

  /** The switches of the editor. They begin as the record says. */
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
