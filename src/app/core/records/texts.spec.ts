/*
 * Checks the text helpers with small tables of inputs: recognising email and web addresses,
 * turning notes into HTML with links, searching without regard to accents or case, and splitting
 * prices. The functions are pure, so the tests share no state and can run in any order.
 */
import {
  getIntDecimalPrice,
  getLink,
  isEmail,
  isUrlValid,
  linkify,
  searchFormat,
  searchTest,
  toNoteMarkup,
} from './texts';

const link = (address: string) => `<a class="inappbrowser-external-link">${address}</a>`;

describe('texts', () => {
  it('recognises email addresses', () => {
    expect(['a.b+c@mail.example.co', 'JO@STUDIO.FITNESS', 'a_b-1@x.io'].every(isEmail)).toBe(true);
    expect(['a@b.c', 'a@b', '@b.com', 'a b@c.com', 'a@b.com ', '', null].some(isEmail)).toBe(false);
  });

  it('recognises public web addresses', () => {
    const good = [
      'example.com',
      'https://www.exämple.com:8080/a?b=c',
      'ftp://8.8.8.8/x',
      'a-b.example.io',
      '172.32.0.1',
    ];
    // "Example.com" is refused because the pattern only knows lower case. The IP addresses are
    // private, loopback or multicast ones. The last entry has no dot, so it would hang the test if
    // the pattern backtracked exponentially.
    const bad = [
      'Example.com',
      'http://localhost',
      'http://10.0.0.1',
      '127.0.0.1',
      '192.168.1.1',
      '172.16.0.1',
      '224.0.0.1',
      'http://user@example.com',
      '-a.com',
      'a-.com',
      'example.c',
      'example.com/a b',
      'javascript:alert(1)',
      `${'a'.repeat(5000)}!`,
    ];
    expect(good.filter((address) => !isUrlValid(address))).toEqual([]);
    expect(bad.filter(isUrlValid)).toEqual([]);
  });

  it('turns web addresses into links, except inside tags', () => {
    expect(linkify('See HTTPS://a.com/x?y=1, or www.b.com.')).toBe(
      `See ${link('HTTPS://a.com/x?y=1')}, or ${link('www.b.com')}.`,
    );
    expect(linkify('http://www.a.com<br />www.b.com<br />c')).toBe(
      `${link('http://www.a.com')}<br />${link('www.b.com')}<br />c`,
    );
    // "&" and ";" may occur in a URL, so only the explicit check for references such as "&quot;"
    // ends the link in time.
    expect(linkify('&quot;http://a.com/x&quot; &lt;www.b.com&gt;')).toBe(
      `&quot;${link('http://a.com/x')}&quot; &lt;${link('www.b.com')}&gt;`,
    );
    expect(linkify('<img src="http://a.com/b.png">')).toBe('<img src="http://a.com/b.png">');
    expect(linkify(null)).toBe('');
  });

  it('shows a note with its formatting, line breaks and links', () => {
    // Three breaks result: one for "\r\n", one for "<br>\n" together, and one for the last "\n".
    // "&copy" has no semicolon and is escaped, while "&amp;" stays as it is.
    expect(toNoteMarkup('<b>Rest</b> < 60s\r\n<br>\n\nhttp://a.com/?a=1&copy=2&amp;b')).toBe(
      `<b>Rest</b> < 60s<br /><br /><br />${link('http://a.com/?a=1&amp;copy=2&amp;b')}`,
    );
    // "<max" runs into another "<" before any ">", so it isn't taken for a tag.
    expect(toNoteMarkup('Heart rate <max\n<b>Rest</b> if >max')).toBe(
      'Heart rate &lt;max<br /><b>Rest</b> if >max',
    );
    expect(toNoteMarkup('Join us: <http://a.com/1>')).toBe(`Join us: &lt;${link('http://a.com/1')}>`);
  });

  it('finds the first web address in HTML', () => {
    expect(getLink('<a href="https://a.com/?a=1&amp;b=2">terms</a> http://b.com')).toBe(
      'https://a.com/?a=1&b=2',
    );
    expect(getLink('<a href="/terms">www.a.com</a>')).toBeNull();
  });

  it.each([
    ['jose', 'José García', true],
    ['GARCÍA ', 'jose garcia', true],
    ['dang', 'Đặng Thị Ánh', true],
    ['soren', 'Søren Æbelø', true],
    ['Æbelø', 'Soren Aebelo', true],
    ['strasse', 'STRAßE 5', true],
    ['tom & j', 'Tom &amp; Jerry', true],
    ['o’b', "Mara O'Brien", true],
    ['f.i.t', 'F.I.T. Class', true],
    ['f.i.t', 'Fair trip', false],
    ['(a|b)+[c', 'Set (A|B)+[C]', true],
    ['.*', 'anything', false],
    ['', 'anything', true],
    ['a', null, false],
  ])('finds %j in %j: %j', (searched, text, isFound) => {
    expect(searchTest(searched)(text)).toBe(isFound);
    // The prepared text must also work as a regular expression. Its signs are moved to characters
    // without a special meaning, which is why "f.i.t" doesn't find "Fair trip".
    expect(new RegExp(searchFormat(searched)).test(searchFormat(text))).toBe(isFound);
  });

  it.each([
    ['$1,250.50', '$1,250', '50'],
    ['Rs.12.75', 'Rs.12', '75'],
    ['Rs.500', 'Rs.500', undefined],
  ])('splits %s', (price, integer, decimal) => {
    // A decimal point must follow a digit or start the text, so "Rs.500" stays whole and
    // "Rs.12.75" splits at its second point.
    expect(getIntDecimalPrice(price)).toEqual({ integer, decimal });
  });
});
