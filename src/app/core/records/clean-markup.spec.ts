/*
 * Compares the markup that goes into `cleanMarkup` with what comes out, without Angular or a page.
 * Where a text must survive, the whole result is compared; where something must go, often only the
 * forbidden parts are searched for, as the rest may be rewritten. Several tests clean more than
 * one text, so they also rely on each call starting afresh.
 */
import { cleanMarkup } from './clean-markup';

/** The start of a PNG file with this size. */
function pngOf(width: number, height: number): string {
  // Holds just the start of the signature and, at bytes 16 and 20, the width and height, with the
  // highest byte first as PNG requires. There are no pixels, so the size has to be read from these
  // bytes and not by decoding the picture.
  const content = new DataView(new ArrayBuffer(24));
  content.setUint32(0, 0x89504e47);
  content.setUint32(16, width);
  content.setUint32(20, height);
  const signs = Array.from({ length: 24 }, (_, at) => String.fromCharCode(content.getUint8(at)));
  return `data:image/png;base64,${btoa(signs.join(''))}`;
}

describe('cleanMarkup', () => {
  it('keeps the formatting of a text', () => {
    const text =
      '<p class="ql-align-center" style="color: red;"><strong>A</strong> &amp; B<br></p><input type="checkbox">';
    expect(cleanMarkup(text)).toBe(text);
  });

  it('removes scripts, and styles that would change the app', () => {
    const text =
      '<script>a()</script><img src="x" onerror="a()"><a href="javascript:a()">x</a><style>*{}</style><svg onload="a()"></svg>';
    expect(cleanMarkup(text)).not.toMatch(/script|onerror|onload|style>|svg/);
  });

  it.each([
    'position: fixed; inset: 0',
    'z-index: 9',
    'margin-top: -40px',
    'margin-left: -9em',
    'margin-left: calc(0px - 90px)',
    'transform: translateY(-40px)',
    'box-shadow: 0 0 0 9999px red',
    'outline: 999px solid red',
    'text-indent: -90px',
    'font-size: 900px',
    'font-size: 100vw',
    'line-height: 0',
    'height: 0',
    '--ion-safe-area-top: 900px',
    'background-image: url(https://a.com/seen.png)',
  ])('removes the style "%s", which could cover the page', (style) => {
    // `url` is searched for in every case, so that no picture address can stay behind under
    // another property.
    const [name] = style.split(':');
    expect(cleanMarkup(`<p style="color: red; ${style}">A</p>`)).not.toMatch(new RegExp(`[ "-]${name}|url`));
  });

  it('removes text fields, sounds and autoplay', () => {
    const text =
      'A<input type="password"><input><textarea>B</textarea><audio src="a.mp3" autoplay></audio><video autoplay></video>';
    // The text area goes but its words stay. The video loses `autoplay` and gets the width limits
    // that pictures have too.
    expect(cleanMarkup(text)).toBe('AB<video style="max-width: 100%; box-sizing: border-box;"></video>');
  });

  it('keeps the layout, except for grids: nested ones freeze the phone', () => {
    const styled = (style: string) => cleanMarkup(`<li style="${style}">A</li>`);
    for (const display of ['none', 'flex', 'table-cell'])
      expect(styled(`display: ${display}`)).toContain(`display: ${display}`);
    // `display` is the only style here, so removing it leaves the attribute empty, and that is
    // dropped as well.
    for (const display of ['grid', 'inline-grid', 'contents'])
      expect(styled(`display: ${display}`)).toBe('<li>A</li>');
    // List items, like `div` and `p`, must remain blocks of their own, so 'inline' is changed and
    // not removed.
    expect(styled('display: inline')).toContain('inline-block');
  });

  it('keeps all fonts, unless there are so many that looking for them takes long', () => {
    const texts = ['<p style="font-family: Aptos, serif;">A</p>', '<font face="Marker Felt">A</font>'];
    const many = Array.from({ length: 60 }, (_, place) => `<font face="f${place}">B</font>`).join('');
    for (const text of texts) {
      // In the second round, this fails if the 60 fonts of the call before are still counted.
      expect(cleanMarkup(text)).toBe(text);
      // Elements lose their font once more than 50 names are counted. 'f9' comes early enough to
      // keep its font, while the text at the end loses it.
      expect(cleanMarkup(many + text)).toMatch(/face="f9".*<font>B<.font><(?:p|font)>A/);
    }
  });

  it('keeps only the words of too long a text', () => {
    // This makes 380,000 characters, of which 100,000 are words.
    const text = cleanMarkup('<p><b>Hello</b></p>'.repeat(20_000));
    expect(text.replace(/<br>|\s+/g, ' ')).toMatch(/^(?: *Hello)+ *$/);
  });

  it('keeps an embedded picture unless it is too large for a phone', () => {
    const [small, huge] = [pngOf(900, 600), pngOf(12_000, 12_000)];
    const pictures = cleanMarkup(
      `<img src="${small}"><img src="${huge}"><img src="data:image/svg+xml,<svg/>">`,
    );
    expect(pictures).toContain(small);
    // A single `data:` means that both the huge picture and the SVG lost their content.
    expect(pictures.match(/data:/g)).toHaveLength(1);
    // The limit applies to each text separately.
    for (let text = 0; text < 2; text++)
      expect(cleanMarkup(`<img src="${pngOf(4000, 3000)}">`)).toContain('src');
  });

  it('removes classes, ids and dialogs that could interfere with the app', () => {
    const text =
      '<dialog open>A</dialog><p class="korvanta-toast ql-indent-1" id="korvanta" popover slot="fixed">B</p>';
    expect(cleanMarkup(text)).toBe('A<p class="ql-indent-1">B</p>');
    const box = '<input type="checkbox" id="agreed"><label for="agreed">I agree</label>';
    // The prefix is added only once, so cleaning a text again changes nothing, and the label still
    // finds its check box.
    const own = box.replaceAll('"agreed"', '"text-agreed"');
    expect([cleanMarkup(box), cleanMarkup(own)]).toEqual([own, own]);
  });

  it('keeps font sizes from multiplying in nested elements', () => {
    const text = cleanMarkup(
      '<b style="font-size: 150%"><i style="font-size: 2em; line-height: 3">A</i></b>',
    );
    // 150% becomes 1.5rem and 2em becomes 2rem, so the inner text is twice the root size, not 1.5
    // × 2 = 3 times. The line height of 1.4 is added only where none is set.
    expect(text).toContain('<b style="font-size: 1.5rem; line-height: 1.4;">');
    expect(text).toContain('<i style="font-size: 2rem; line-height: 3;">');
    // A width may have any size, as `max-width` holds it within its container.
    expect(cleanMarkup('<p style="width: 5000px">A</p>')).toContain('max-width: 100%');
  });

  // A link without `href` uses its text as the address. With '/terms', the text looks like an
  // address too, but `href` is present and goes first, so the link leads nowhere.
  it.each([
    ['<a href="a.com/terms">x</a>', 'http://a.com/terms'],
    ['<a href="https://a.com/?a=1&amp;b=2">x</a>', 'https://a.com/?a=1&amp;b=2'],
    ['<a class="inappbrowser-external-link">www.a.com</a>', 'http://www.a.com/'],
    ['<a href="mailto:jo@a.com">x</a>', 'mailto:jo@a.com'],
    ['<a href="/terms">www.a.com</a>', null],
    ['<img usemap="#m"><map name="m"><area href="https://a.com/"></map>', 'https://a.com/'],
    ['<a>x</a>', null],
  ])('opens %s outside the app', (link, address) => {
    const text = cleanMarkup(link);
    if (address) expect(text).toContain(`href="${address}" target="_blank"`);
    else expect(text).not.toContain('href');
  });
});
