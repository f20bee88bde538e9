/**
 * Builds the list of countries once, when the module loads, from a compact table and the English
 * region names in `Intl`, sorted by name. Ids are strings, so `countryOf` needs '36' and not 36.
 */
export interface Country {
  /** ISO 3166-1 number. */
  readonly id: string;
  readonly name: string;
  readonly iso_code: string;
  readonly phone_code: string;
  readonly currency: string;
}

/** Code, number, dialling code, currency. */
const TABLE = `
AU 36 61 AUD;CA 124 1 CAD;DE 276 49 EUR;GB 826 44 GBP;IE 372 353 EUR;NZ 554 64 NZD;US 840 1 USD
`;

const names = new Intl.DisplayNames('en', { type: 'region' });

export const countries: readonly Country[] = TABLE.trim()
  .split(/[;\n]+/)
  .map((row) => {
    // "CA 124 1 CAD" gives id '124', iso_code 'ca' and phone_code '1'.
    const [code = '', id = '', phone_code = '', currency = ''] = row.split(' ');
    return { id, name: names.of(code) ?? code, iso_code: code.toLowerCase(), phone_code, currency };
  })
  .sort((one, other) => one.name.localeCompare(other.name, 'en'));

export function countryOf(id: string): Country | undefined {
  return countries.find((country) => country.id === id);
}

export function signOf(currency: string): string {
  // A malformed currency code makes this constructor throw a RangeError.
  const format = new Intl.NumberFormat('en', {
    style: 'currency',
    currency,
    currencyDisplay: 'narrowSymbol',
  });
  return format.formatToParts(0).find(({ type }) => type === 'currency')?.value ?? currency;
}
