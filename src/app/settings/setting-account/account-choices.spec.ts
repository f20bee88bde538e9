import type { Organization } from '../profile';
import { countryByCode, inCountry } from './account-choices';

const country = (id: string, iso_code: string, phone_code: string, currency: string, state?: string) => ({
  id,
  name: iso_code,
  iso_code,
  phone_code,
  currency,
  state,
});
const COUNTRIES = [
  country('124', 'ca', '1', 'CAD', 'Alberta'),
  country('840', 'us', '1', 'USD', 'Alabama'),
  country('36', 'au', '61', 'AUD', 'New South Wales'),
];

describe('account settings', () => {
  it('take the currency of a new country, but keep their own if it stays the same', () => {
    const here = { country_id: '36', currency: 'EUR', state: 'Victoria' } as Organization;
    const [canada, , australia] = COUNTRIES;
    expect(inCountry(here, australia)).toBe(here);
    const there = inCountry(here, canada);
    expect(there).toEqual({ country_id: '124', currency: 'CAD', state: 'Victoria' });
    expect(inCountry(there, australia)).toEqual({
      country_id: '36',
      currency: 'AUD',
      state: 'New South Wales',
    });
  });

  it('show one flag for a calling code that several countries share', () => {
    expect(['1', '61', '999'].map((code) => countryByCode(COUNTRIES, code)?.iso_code)).toEqual([
      'us',
      'au',
      undefined,
    ]);
  });
});
