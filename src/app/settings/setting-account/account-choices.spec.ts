/*
 * Tests what a change of country does to the currency and state, and which country's flag stands
 * for a calling code. Both tests share `COUNTRIES`, whose order matters: codes 1 and 44 occur
 * twice, and the first match is the fallback.
 */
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
  country('831', 'gg', '44', 'GBP'),
  country('826', 'gb', '44', 'GBP'),
];

describe('account settings', () => {
  it('take the currency of a new country, but keep their own if it stays the same', () => {
    const here = { country_id: '36', currency: 'EUR', state: 'Victoria' } as Organization;
    const [canada, , australia] = COUNTRIES;
    // `toBe` requires the very same object, so EUR survives although Australia's own currency is
    // AUD.
    expect(inCountry(here, australia)).toBe(here);
    const there = inCountry(here, canada);
    expect(there).toEqual({ country_id: '124', currency: 'CAD', state: 'Victoria' });
    expect(inCountry(there, australia)).toEqual({
      country_id: '36',
      currency: 'AUD',
      state: 'New South Wales',
    });
  });

  // Code 1 gives `us` even for a business in Canada. Code 44 gives `gb` for country 826, although
  // `gg` is listed first, and falls back to `gg` for country 36.
  it.each([
    ['1', '124', 'us'],
    ['61', '826', 'au'],
    ['44', '826', 'gb'],
    ['44', '36', 'gg'],
    ['999', '36', undefined],
  ])('show one flag for the calling code %s in country %s', (code, ownId, flag) => {
    expect(countryByCode(COUNTRIES, code, ownId)?.iso_code).toBe(flag);
  });
});
