/*
 * Checks both ways of making records with a small class: readRecord copies the data into a new
 * object, and becomeRecords converts the rows in place. Both apply the same rules and must give
 * equal records, with working getters that the data can't replace and that survive a change with
 * immer.
 */
import { produce } from 'immer';
import { environment } from '@environment';
import { type RecordRules, becomeRecords, readRecord } from './read-record';

class Product {
  /**
   * With "declare", the class creates no fields itself, so a record owns just what readRecord
   * assigns.
   */
  declare readonly id?: string;
  declare readonly name: string;
  declare readonly price: number;
  declare readonly count: number;
  declare readonly is_open: boolean;
  declare readonly photo: string;
  declare readonly tags: readonly string[];

  constructor(data: object = {}) {
    readRecord(this, data, RULES);
  }

  get title(): string {
    return `${this.name} (${this.count})`;
  }
}

/**
 * The constructor above can use this constant because no Product is created before the module has
 * set it.
 */
const RULES: RecordRules<Product> = {
  decimals: ['price'],
  wholes: ['count'],
  flags: ['is_open'],
  photos: ['photo'],
  jsonLists: ['tags'],
};

const SENT = {
  id: '41',
  name: 'Gel',
  price: '12.50',
  count: '3',
  is_open: 1,
  photo: '/a/b.png',
  tags: '["x"]',
};

describe('readRecord', () => {
  it('copies all fields and converts the named ones', () => {
    const expected = {
      id: '41',
      name: 'Gel',
      price: 12.5,
      count: 3,
      is_open: true,
      photo: `${environment.BASE_URL}/a/b.png`,
      tags: ['x'],
    };
    expect({ ...new Product(SENT) }).toEqual(expected);
    // Without data, the fields named in the rules still get their empty values, while id and name
    // stay absent.
    expect({ ...new Product() }).toEqual({ price: 0, count: 0, is_open: false, photo: '', tags: [] });
  });

  it('returns the same record for a record or its stored copy', () => {
    const product = new Product(SENT);
    expect(new Product(product)).toEqual(product);
    expect(new Product(JSON.parse(JSON.stringify(product)))).toEqual(product);
  });

  it('never overwrites computed or inherited properties', () => {
    // JSON.parse makes "__proto__" an ordinary field, which an object literal wouldn't. If it were
    // copied by assignment, it would replace the prototype of the record, and id would be "sent".
    const data = JSON.parse(
      '{"name":"Gel","count":2,"title":"sent","constructor":"sent","__proto__":{"id":"sent"}}',
    );
    const product = new Product(data);
    expect(product).toBeInstanceOf(Product);
    expect([product.title, product.id]).toEqual(['Gel (2)', undefined]);
  });

  it('keeps the getters after a change with immer', () => {
    const changed = produce(new Product(SENT), (draft) => void ((draft as { name: string }).name = 'Bar'));
    expect(changed.title).toBe('Bar (3)');
  });

  it('turns rows into the same records without copying them', () => {
    const text = '{"name":"Gel","title":"sent","constructor":"sent","__proto__":{"id":"sent"}}';
    // A function, as becomeRecords changes the rows it gets, and the comparison needs untouched
    // ones. The null and the text are dropped, so the parsed row becomes records[1].
    const rows = () => [{ ...SENT }, null, JSON.parse(text), 'Bar', new Product(SENT)];
    const records = becomeRecords(Product, rows(), RULES);
    const [sent, , odd] = rows();
    expect(records).toEqual([sent, odd, SENT].map((row) => new Product(row)));
    // The sent title is deleted from the row, as it would hide the getter, and the missing count
    // becomes 0.
    expect(records[1].title).toBe('Gel (0)');
    expect(produce(records[0], (draft) => void ((draft as { name: string }).name = 'Bar')).title).toBe(
      'Bar (3)',
    );
  });
});
