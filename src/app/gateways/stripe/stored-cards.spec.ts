/*
 * Checks how stored cards are read from a provider's record: which one becomes the primary card,
 * which are listed as the others, and when an entered card counts as already stored.
 */
import { hasCard, storedCards } from './stored-cards';

/**
 * `is_default` is unknown because the cases pass it in several forms: 0, '0' and false mean no,
 * while '1', 'on' and true mean yes.
 */
const card = (id: string, is_default: unknown) => ({
  id,
  is_default,
  card_brand: 'Master Card',
  card_last4: '4444',
  card_exp_month: 3,
  card_exp_year: 2031,
});

describe('stored cards', () => {
  it.each([
    ['none', {}, undefined, []],
    ['no default', { cards: [card('1', 0), card('2', '0')] }, undefined, ['1', '2']],
    ['one default', { cards: [card('1', 0), card('2', 'on'), card('3', false)] }, '2', ['1', '3']],
    ['several defaults', { cards: [card('1', '1'), card('2', true)] }, '2', ['1']],
  ])('are all listed: %s', (_name, data, primary, others) => {
    const stored = storedCards(data);
    expect(stored.primary?.id).toBe(primary);
    expect(stored.others.map(({ id }) => id)).toEqual(others);
  });

  it.each([
    ['4444', 3, 2031, true],
    ['4242', 3, 2031, false],
    ['4444', 4, 2031, false],
  ])('include %s, %i/%i: %s', (last4, exp_month, exp_year, isStored) =>
    expect(hasCard({ cards: [card('1', 0)] }, { last4, exp_month, exp_year })).toBe(isStored),
  );

  // The older record has its digits in `ccnumber` and an unpadded month, '3', yet has to give the
  // same expiry, '03/2031'. Both spellings of the brand lead to the same picture.
  it('are read from current and older field names', () => {
    const shown = { picture: 'assets/img/card/MasterCard.png', last4: '4444', expiry: '03/2031' };
    const older = { id: '2', card_brand: 'MasterCard', ccnumber: '4444', exp_month: '3', exp_year: '2031' };
    expect(storedCards({ cards: [card('1', 0), older] }).others).toEqual([
      { id: '1', ...shown },
      { id: '2', ...shown },
    ]);
  });
});
