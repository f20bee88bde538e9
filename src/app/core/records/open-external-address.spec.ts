/*
 * Checks which addresses come back in a normalised form and which give null.
 */
import { openExternalAddress } from './open-external-address';

describe('openExternalAddress', () => {
  // The number "+61 (0)2 9999-1234" loses its bracketed 0 and then its separators, whereas "*",
  // "#" or a comma turns the whole result into null.
  it.each([
    ['https://a.com/x?y=1', 'https://a.com/x?y=1'],
    ['www.a.com', 'http://www.a.com/'],
    ['FTP://a.com/x.pdf', 'ftp://a.com/x.pdf'],
    ['A.com/Terms?to=https', 'http://a.com/Terms?to=https'],
    ['a.com:8080', 'http://a.com:8080/'],
    ['/terms', null],
    ['mailto:jo@a.com', 'mailto:jo@a.com'],
    ['tel:+61 (0)2 9999-1234', 'tel:+61299991234'],
    ['tel:*21*0412345678#', null],
    ['tel:0412345678,,1', null],
    ['tel:', null],
    ['java\nscript:alert(1)', null],
    ['intent://scan/#Intent;end', null],
    ['file:///etc/hosts', null],
    ['', null],
    [null, null],
  ])('turns %j into %j', (address, opened) => {
    expect(openExternalAddress(address)).toBe(opened);
  });
});
