/*
 * Checks that only the path of an address can yield a token, and that pending, failed and invalid
 * addresses are told apart.
 */
import { findSsoToken } from './sso-token';

it.each([
  ['https://id.club.org/login?back=https%3A%2F%2Fapp%2Fauthtoken%2Fx', undefined],
  ['https://id.club.org/login?back=/authtoken/x', undefined],
  ['https://id.club.org/authtoken/a1/b2', 'a1/b2'],
  ['https://id.club.org/authtoken/', ''],
  ['https://id.club.org/authtoken-expired', null],
  ['no address', undefined],
])('reads the token of %s as %j', (address, token) => {
  // The comparison is strict, so null and undefined can't stand in for each other.
  expect(findSsoToken(address)).toBe(token);
});
