/*
 * Checks `simplifyMarkup` from two sides: ordinary texts must come back unchanged or properly
 * closed, and excessive ones must yield markup that stays small for a browser. Results are
 * compared as strings where the exact markup matters. Elsewhere `parse5` builds the tree that a
 * browser would, and `measure` counts it, since short markup can grow into a large tree.
 */
import assert from 'node:assert/strict';
import { it } from 'node:test';
import { parseFragment } from 'parse5';
import type { DefaultTreeAdapterTypes as Tree } from 'parse5';
import { simplifyMarkup } from '../../src/app/core/records/simple-markup.ts';

/**
 * A function as `part` makes each repetition different. This matters for formatting tags, as HTML
 * parsers reopen at most three identical ones in a new paragraph, but all that differ.
 */
const many = (part: string | ((place: number) => string), count: number) =>
  Array.from({ length: count }, (_, place) => (typeof part === 'string' ? part : part(place))).join('');

/** What browsers make of a text: the number of elements, and how deep they are nested. */
function measure(node: Tree.Node): { count: number; depth: number } {
  // Texts have no `childNodes` and count as one node, one deep. The fragment counts as well, so
  // `<b>A</b>` measures 3 nodes and a depth of 3.
  const inner = 'childNodes' in node ? node.childNodes.map(measure) : [];
  return {
    count: inner.reduce((sum, { count }) => sum + count, 1),
    depth: 1 + Math.max(0, ...inner.map(({ depth }) => depth)),
  };
}

// All of these are already closed and escaped, so any difference is a loss. Even 3,000 formatted
// paragraphs must pass without an error.
it('keeps texts as they were written here and in other programs', () => {
  for (const text of [
    '<p>Hello <strong>you</strong>, <em style="color: red;">1 &lt; 2</em> &amp; 3</p><p><br></p><ol><li>One</li><li>Two</li></ol>',
    '<div><b><p>A</p><div><a href="https://example.com/?a=1&amp;b=2">B</a></div></b></div>',
    '<table width="600" align="center"><tbody><tr><td colspan="2"><p>A</p><table><tbody><tr><td>B</td></tr></tbody></table></td></tr></tbody></table>',
    '<label><input type="checkbox" checked=""> I agree</label><img src="/photo.png" alt="Me < you"><hr>',
    '<ul><li>A<ul><li>B</li></ul></li></ul><blockquote><font color="#333333" face="Arial">C</font></blockquote>',
    '<section><h3>Terms</h3><dl><dt>Late</dt><dd>10 minutes</dd></dl></section><figure><img src="/a.png"><figcaption>A</figcaption></figure>',
    '<table><caption>Prices</caption><col width="80"><tbody><tr><td nowrap="">A</td></tr></tbody></table>',
    '<video controls="" poster="/a.png"><source src="https://example.com/a.mp4"></video>',
    '<img src="/a.png" usemap="#m"><map name="m"><area shape="rect" coords="0,0,9,9" href="https://example.com/"></map>',
    many('<p style="color: red;"><b>A</b> line<br></p>', 3000),
  ])
    assert.deepEqual(simplifyMarkup(text), { markup: text, error: undefined });
});

it('closes what was left open, and leaves out what only other programs read', () => {
  for (const [text, markup] of [
    ['<p>A<p><b>B</p>C', '<p>A</p><p><b>B</b></p>C'],
    ['<ul><li>A<li>B</ul>', '<ul><li>A</li><li>B</li></ul>'],
    [
      '<table><tr><td>A</div><td>B<tr><td>C</table>D',
      '<table><tr><td>A</td><td>B</td></tr><tr><td>C</td></tr></table>D',
    ],
    ['<table><p>A</p><tr><td>B</table>', '<table>A<tr><td>B</td></tr></table>'],
    ['<!--[if mso]><b>A<![endif]--><style>p {}</style><o:p>B</o:p><script>c()', 'B'],
    ["<P TITLE=it's>1 < 2</P>", '<p title="it\'s">1 &lt; 2</p>'],
    ['Pulse <max "easy", see <https://a.com/b>', 'Pulse &lt;max "easy", see &lt;https://a.com/b>'],
    ['example.com/?a=1&copy=2 &lt;', 'example.com/?a=1&amp;copy=2 &lt;'],
  ])
    assert.equal(simplifyMarkup(text ?? '').markup, markup);
});

it('limits what browsers make of a text', () => {
  // Formatting left open is repeated in each later paragraph, so the tree can grow with the
  // product of both counts: 40 open tags and 5,000 paragraphs could make 200,000 elements. The
  // unfinished pieces further down are repeated to about 200,000 characters each, to cover input
  // that never closes.
  for (const text of [
    many((place) => `<b a${place}><p>`, 1000),
    many((place) => `<b style="color: #${100_000 + place}">`, 40) + many('<p>x', 5000),
    many((place) => `<table><b class="a${place}"><tr><i>`, 1000) + many('<p>x', 3000),
    many((place) => `<a href="/${place}"><ul><li>`, 1000) + many('<p>x', 3000),
    `<p ${many((place) => `a${place} `, 20_000)}>`,
    `<table>${many('<tr><td colspan="50" rowspan="50">A</td></tr>', 9000)}`,
    `<table>${many('<tr><td rowspan="0">A</td></tr>', 9000)}`,
    `<p ${many((place) => `class="a${place}" `, 20_000)}>`,
    many('<b>', 20_000) + many('</i>', 20_000),
    ...['<', '<!--', '<style', '<b ', '<a ="', '<a \'="', '</p>', '<table>', '<svg>', '&', '='].map((part) =>
      many(part, 200_000 / part.length),
    ),
    `<img src="data:image/png;base64,${many('A', 200_000)}">`,
    ...['see you ', 'привет ', 'ก', '\u0301'].map((letters) => many(letters, 200_000 / letters.length)),
  ]) {
    // Any `error` is ignored here, as the markup must stay within bounds even when the text is
    // refused.
    const { count, depth } = measure(parseFragment(simplifyMarkup(text).markup));
    assert.ok(
      count < 40_000 && depth < 70,
      `${text.slice(0, 40)}: ${count} elements and texts, ${depth} deep`,
    );
  }
});

it('limits what takes browsers long to draw', () => {
  const underlined = simplifyMarkup(many('<u>A', 2000)).markup;
  // Splitting gives one piece more than there are tags, so at most 18 of the 2,000 nested
  // underlines may remain.
  assert.ok(underlined.split('<u>').length < 20);
  const lines = simplifyMarkup(many('<i>A</i>', 2000)).markup.split('<br>');
  // The input has no line breaks, so those found were added to divide one long line. Each line may
  // hold 598 `<i>` at most.
  assert.ok(lines.length > 2 && lines.every((line) => line.split('<i>').length < 600));
  // The limits lie somewhere between the two counts, so they can be tuned without changing the
  // test. Tables count by the cells they claim: 50 × 50 is 2,500 for each, so 3 tables pass with
  // 7,500 and 9 are refused with 22,500.
  for (const [part, accepted, refused] of [
    ['<video controls></video>', 10, 30],
    ['<img src="/a.png">', 500, 1500],
    ['<input type="radio" name="a">', 500, 1500],
    ['<li value="1">A</li>', 500, 1500],
    ['<table><tr><td colspan="50" rowspan="50">A</td></tr></table>', 3, 9],
    ['<table><tr><td rowspan="0">A</td></tr></table>', 5, 15],
  ] as const) {
    assert.equal(simplifyMarkup(many(part, accepted)).error, undefined, part);
    // Without an error the empty string fails the match, so a text accepted by mistake is reported
    // with its `part`.
    assert.match(simplifyMarkup(many(part, refused)).error ?? '', /less formatting/, part);
  }
});
