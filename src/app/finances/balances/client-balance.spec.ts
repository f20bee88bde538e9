/*
 * Pins down a search whose letters must occur in order, but not side by side.
 */
import { hasInOrder } from './client-balance';

// Each letter uses up its match: the name has two "h", so "Jhh" is found and "Jhhh" is not.
describe('hasInOrder', () => {
  it.each([
    ['', true],
    ['Jn', true],
    ['Jo Sm', true],
    ['John Smith', true],
    ['jn', false],
    ['nJ', false],
    ['Jhh', true],
    ['Jhhh', false],
    ['John Smith ', false],
  ])('finds John Smith by "%s": %s', (text, isFound) => {
    expect(hasInOrder('John Smith', text)).toBe(isFound);
  });
});
