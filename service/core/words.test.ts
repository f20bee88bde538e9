import assert from 'node:assert/strict';
import { it } from 'node:test';
import { parseFragment } from 'parse5';
import type { DefaultTreeAdapterTypes as Tree } from 'parse5';
import { simplifyMarkup } from '../../src/app/core/records/simple-markup.ts';

const many = (part: string | ((place: number) => string), count: number) =>
  Array.from({ length: count }, (_, place) => (typeof part === 'string' ? part : part(place))).join('');

/** What browsers make of a text: the number of elements, and how deep they are nested. */
function measure(node: Tree.Node): { count: number; depth: number } {
  const inner = 'childNodes' in node ? node.childNodes.map(measure) : [];
  return {
    count: inner.reduce((sum, { count }) => sum + count, 1),
    depth: 1 + Math.max(0, ...inner.map(({ depth }) => depth)),
  };
}

it('keeps texts as they were written here and in other programs', () => {
  for (const text of [
    '<p>Hello <strong>you</strong>, <em style="color: red;">1 &lt; 2</em> &amp; 3</p><p><br></p><ol><li>One</li><li>Two</li></ol>',
    '<div><b><p>A</p><div><a href="https://example.com/?a=1&amp;b=2">B</a></div></b></div>',
    '<table width="600" align="center"><tbody><tr><td colspan="2"><p>A</p><table><tbody><tr><td>B</td></tr></tbody></table></td></tr></tbody></table>',
    '<label><input type="checkbox" checked=""> I agree</label><img src="/photo.png" alt="Us"><hr>',
    '<ul><li>A<ul><li>B</li></ul></li></ul><blockquote><font color="#333333" face="Arial">C</font></blockquote>',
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
    ['<!--[if mso]><b>A<![endif]--><style>p {}</style><o:p>B</o:p><script>c()', 'B'],
    ["<P TITLE=it's>1 < 2</P>", '<p title="it\'s">1 &lt; 2</p>'],
  ])
    assert.equal(simplifyMarkup(text ?? '').markup, markup);
});

it('takes time in proportion to the length of a text, and so do browsers', () => {
  for (const text of [
    many((place) => `<b a${place}><p>`, 60_000),
    many((place) => `<b style="color: #${100_000 + place}">`, 40) + many('<p>x', 200_000),
    many((place) => `<table><b class="a${place}"><tr><i>`, 25_000) + many('<p>x', 90_000),
    many((place) => `<a href="/${place}"><ul><li>`, 20_000) + many('<p>x', 90_000),
    `<p ${many((place) => `a${place} `, 130_000)}>`,
    `<table>${many('<tr><td colspan="50" rowspan="50">A</td></tr>', 9000)}`,
    `<table>${many('<tr><td rowspan="0">A</td></tr>', 9000)}`,
    `<p ${many((place) => `class="a${place}" `, 50_000)}>`,
    many('<b>', 150_000) + many('</i>', 130_000),
    ...['<', '<!--', '<style', '<b ', '<a ="', '<a \'="', '</p>', '<table>', '<svg>', '&', '='].map((part) =>
      many(part, 990_000 / part.length),
    ),
    `<img src="data:image/png;base64,${many('A', 990_000)}">`,
    ...['see you ', 'привет ', 'ก', '\u0301'].map((letters) => many(letters, 990_000 / letters.length)),
  ]) {
    const start = performance.now();
    const { count, depth } = measure(parseFragment(simplifyMarkup(text).markup));
    const summary = `${text.slice(0, 40)}: ${count} elements and texts, ${depth} deep`;
    assert.ok(count < 40_000 && depth < 70, summary);
    assert.ok(performance.now() - start < 20_000, summary);
  }
});
