/*
 * Checks that amounts lose their currency but keep their sign and separators, and that a total
 * without digits becomes null.
 */
import { addressText, toSheet } from './invoice-sheet';

describe('toSheet', () => {
  it.each([
    ['AUD 165.00', '165.00'],
    ['$1,165.50', '1,165.50'],
    ['&#163;50', '50'],
    ['-20.00', '-20.00'],
    ['none', null],
    [undefined, null],
  ])('reads the total in %s', (total, amount) => {
    expect(toSheet({ total }).total).toBe(amount);
  });

  it('removes the currency from amounts, and skips missing parts of the address', () => {
    // The second charge has no amount. It becomes an empty text, not null as a total would.
    const sheet = toSheet({
      charges: [{ charge: '&pound;5.00' }, {}],
      address: { city: 'Perth', zip: '6000' },
    });
    expect(sheet.charges.map(({ charge }) => charge)).toEqual(['5.00', '']);
    expect(addressText(sheet)).toBe('Perth, 6000');
  });
});
