/*
 * Checks the path of a product from its stored record through the form to the record that is
 * saved, and to the request that sells it to a client. It also covers which fields are required
 * and how promo codes, their limit and top-ups affect each other.
 */
import { ProductModel } from '../product.model';
import { missing, toAssign, toForm, toSave, withTopUp } from './product-form';

/**
 * The price, the limit and the list of codes are text here, and must come out below as numbers and
 * an array.
 */
const stored = {
  id: '5',
  name: 'Whey protein',
  description: 'One kilo',
  product_price: '49.95',
  allow_purchase: 1,
  increase_client_balance: 0,
  discounts_ids: '["8","9"]',
  allow_limit_discount: '3',
  payment_category_id: '7',
  service_category_id: '6',
};
const saved = {
  id: '5',
  name: 'Whey protein',
  description: 'One kilo',
  product_price: 49.95,
  allow_purchase: 1,
  increase_client_balance: 0,
  discounts_ids: ['8', '9'],
  allow_limit_discount: 3,
  payment_category_id: '7',
  service_category_id: '6',
};

const change = (changes: Partial<ProductModel>) => (product: ProductModel) =>
  new ProductModel({ ...product, ...changes });
/**
 * Codes that are switched off are saved as null, unlike an empty selection, which stays an empty
 * array. The limit is 0 in both cases.
 */
const noCodes = { discounts_ids: null, allow_limit_discount: 0 };

describe('product form', () => {
  // Switching top-up off again restores neither switch, so the last row turns the codes back on
  // itself. Codes 8 and 9 are then saved again, but the limit stays off and is saved as 0.
  it.each<[string, change: (product: ProductModel) => ProductModel, expected: object]>([
    ['no changes', (product) => product, {}],
    ['only a new name', change({ name: 'Whey' }), { name: 'Whey' }],
    ['no limit for its codes', change({ allowLimitDisccountPerClient: false }), { allow_limit_discount: 0 }],
    ['its codes switched off', change({ allowDiscount: false }), noCodes],
    ['a limit for no codes', change({ discounts_ids: [] }), { discounts_ids: [], allow_limit_discount: 0 }],
    ['no online purchasing', change({ allow_purchase: false }), { allow_purchase: 0 }],
    [
      'top-up switched on, which removes its codes',
      (product) => withTopUp(product, true),
      { ...noCodes, increase_client_balance: 1 },
    ],
    [
      'top-up switched on and off again',
      (product) => change({ allowDiscount: true })(withTopUp(withTopUp(product, true), false)),
      { allow_limit_discount: 0 },
    ],
  ])('saves a product with %s', (_, change, expected) => {
    expect(toSave(change(toForm(new ProductModel(stored))))).toEqual({ ...saved, ...expected });
  });

  // Only a real category id is taken over. Both "otherId" and null leave the new product without a
  // category.
  it.each([
    ['6', '6'],
    ['otherId', ''],
    [null, ''],
  ])('starts a new product, opened from the category %s, in "%s"', (category, service_category_id) => {
    expect(toSave(toForm(undefined, category))).toMatchObject({ id: undefined, service_category_id });
  });

  it.each<[string, Partial<ProductModel>]>([
    ['', {}],
    ['name', { name: ' ' }],
    ['product_price', { product_price: null }],
    ['allow_limit_discount', { allow_limit_discount: 0 }],
    ['', { allow_limit_discount: 0, allowLimitDisccountPerClient: false }],
    ['', { allow_limit_discount: 0, allowDiscount: false }],
  ])('requires "%s" with %j', (expected, changes) => {
    // The changes are laid over the finished model, so they reach the check without passing
    // through the constructor again. A limit of 0 is only missing while both the codes and their
    // limit are switched on.
    const errors = missing({ ...new ProductModel(stored), ...changes } as ProductModel);
    const names = Object.entries(errors).flatMap(([name, isMissing]) => (isMissing ? [name] : []));
    expect(names.join()).toBe(expected);
  });

  it("sends the client's price without the discount", () => {
    const product = new ProductModel({ ...stored, product_price: 40 });
    const custom_fields = { name: 'Whey protein', description: 'One kilo', product_price: 40 };
    expect(toAssign(product, '2')).toEqual({ client_id: '2', product_id: '5', custom_fields });
    // The price stays 40 with a code as well. The code is only passed along by its id.
    expect(toAssign(product, '2', '8')).toMatchObject({
      custom_fields: { ...custom_fields, discount_id: '8' },
    });
  });
});
