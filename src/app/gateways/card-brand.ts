/** Most brands are recognised while the number is being entered. MasterCard's ranges need all 16 digits. */
const BRANDS: readonly (readonly [brand: string, pattern: RegExp])[] = [
  ['Visa', /^4/],
  ['MasterCard', /^(5[1-5]\d{14}|2(22[1-9]\d{12}|2[3-9]\d{13}|[3-6]\d{14}|7[0-1]\d{13}|720\d{12}))$/],
  ['AmericanExpress', /^3[47]/],
  ['Discover', /^(6011|622(12[6-9]|1[3-9]\d|[2-8]\d{2}|9[0-1]\d|92[0-5]|64[4-9])|65)/],
  ['Diners Club', /^36/],
  ['DinersClub', /^30[0-5]/],
  ['JCB', /^35(2[89]|[3-8]\d)/],
];

/** Returns the brand of a card number, or "". */
export function cardType(number: string | null | undefined): string {
  return BRANDS.find(([, pattern]) => pattern.test(number ?? ''))?.[0] ?? '';
}

/** Providers spell some brands differently. */
const PICTURES = new Map<string, string>(
  Object.entries({
    'American Express': 'AmericanExpress',
    'Diners Club': 'DinersClub',
    'Master Card': 'MasterCard',
    Mastercard: 'MasterCard',
  }),
);

export function cardImage(brand: string | null | undefined): string {
  const name = brand ?? '';
  return `assets/img/card/${PICTURES.get(name) ?? name}.png`;
}
