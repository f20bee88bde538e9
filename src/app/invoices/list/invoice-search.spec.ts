/*
 * Checks which search texts give an invoice number, and that the number stays text with its
 * leading zeros.
 */
import { numberIn } from './invoice-search';

it.each([
  ['', undefined],
  ['  ', undefined],
  ['12', '12'],
  ['0012', '0012'],
  ['12a', undefined],
  ['NT-1048', '1048'],
  ['#1048 ', '1048'],
  ['2026-1048', '1048'],
])('reads "%s" as the invoice number %s', (text, number) => expect(numberIn(text)).toBe(number));
