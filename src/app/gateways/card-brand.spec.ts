/*
 * Checks which brand a partial or full card number gives, and that the spellings of a brand share
 * one picture.
 */
import { cardImage, cardType } from './card-brand';

describe('card brands', () => {
  // 510000 starts like a MasterCard but gives "", as that pattern needs 16 digits.
  it.each([
    ['', ''],
    ['4026', 'Visa'],
    ['510000', ''],
    ['5100000000000000', 'MasterCard'],
    ['2720990000000000', 'MasterCard'],
    ['2721000000000000', ''],
    ['37', 'AmericanExpress'],
    ['622925', 'Discover'],
    ['36', 'Diners Club'],
    ['301', 'DinersClub'],
    ['3589', 'JCB'],
  ])('recognises %s as "%s"', (number, brand) => expect(cardType(number)).toBe(brand));

  it.each(['Mastercard', 'Master Card', 'MasterCard'])('uses the same picture for %s', (brand) =>
    expect(cardImage(brand)).toBe('assets/img/card/MasterCard.png'),
  );
});
