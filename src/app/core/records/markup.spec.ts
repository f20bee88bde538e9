import { cleanMarkup, markup } from './markup';

describe('markup', () => {
  it('keeps the formatting of stored texts', () => {
    const text =
      '<p class="ql-align-center" style="color: red;"><strong>A</strong> &amp; B<br></p><input type="checkbox">';
    expect(cleanMarkup(text)).toBe(text);
    expect(cleanMarkup('<a href="https://a.com">a</a>')).toContain('href="https://a.com" target="_blank"');
  });

  it('drops what could run or restyle the app', () => {
    const text =
      '<script>a()</script><img src="x" onerror="a()"><a href="javascript:a()">x</a><style>*{}</style><svg onload="a()"></svg>';
    expect(cleanMarkup(text)).not.toMatch(/script|onerror|onload|style/);
  });

  it('leaves only plain formatting in the values of a message', () => {
    const name = 'Tom &amp; Jo <b>B</b><img src=x onerror=a()> <jo@a.com> "R&D"';
    expect(markup`<p>${name}, ${3}${null}</p>`).toBe(
      '<p>Tom &amp; Jo <b>B</b>&lt;img src=x onerror=a()&gt; &lt;jo@a.com&gt; &quot;R&amp;D&quot;, 3</p>',
    );
  });
});
