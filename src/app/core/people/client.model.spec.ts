/*
 * Checks how ClientModel converts a record from the service, that a stored copy of it reads back
 * the same, and how it handles unusable custom fields and incomplete birthdays.
 */
import { setClock } from '@core/records/clock';
import { ClientModel } from './client.model';

/**
 * Integer-like keys are enumerated in ascending order, so field 9 comes before 12 in the result.
 * Field 9 keeps its own id "own", while 12 has none and gets its key.
 */
const SENT = {
  id: '7',
  first: 'Ann',
  default_session_cost: '12.50',
  business_name_receipt_enabled: 1,
  has_password: 0,
  photo_filename_webpath: 'https://example.com/ann.png',
  custom_fields: { 12: { label: 'Shoe size', value: '42' }, 9: { id: 'own', label: 'Team', value: null } },
};

describe('ClientModel', () => {
  afterEach(() => setClock());

  it("reads the service's record, and its stored copy, in the same way", () => {
    const client = new ClientModel(SENT);
    expect({ ...client }).toEqual({
      ...SENT,
      default_session_cost: 12.5,
      business_name_receipt_enabled: true,
      has_password: false,
      custom_fields: [
        { id: 'own', label: 'Team', value: null },
        { id: '12', label: 'Shoe size', value: '42' },
      ],
    });
    // After the round trip custom_fields is an array with the keys 0 and 1, but the id in each
    // field replaces them.
    expect(new ClientModel(JSON.parse(JSON.stringify(client)))).toEqual(client);
  });

  it.each([[undefined], [null], [''], ['text'], [5]])(
    'has no custom fields when sent %j',
    (custom_fields) => {
      expect(new ClientModel({ custom_fields }).custom_fields).toEqual([]);
    },
  );

  it.each([
    ['2024-06-14', { birthday_year: '2000', birthday_month: '06', birthday_day: '15' }, 23],
    ['2024-06-15', { birthday_year: '2000', birthday_month: '6', birthday_day: '15' }, 24],
    ['2024-01-01', { birthday_year: '2000', birthday_month: null, birthday_day: null }, 24],
    ['2024-06-15', { birthday_month: '06', birthday_day: '15' }, null],
  ])('calculates on %s, for %j, the age %j', (day, birthday, age) => {
    setClock(`${day} 00:00`);
    expect(new ClientModel(birthday).age).toBe(age);
  });
});
