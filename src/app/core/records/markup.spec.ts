/*
 * Checks that values put into a message show as text, while the template's own tags stay markup.
 */
import { markup } from './markup';

describe('markup', () => {
  it('shows the values in a message exactly as typed', () => {
    // Existing character references stay, the bare & in R&D is escaped and the line break becomes
    // a space.
    const name =
      'Tom &amp; Jo&#39;s <b>B</b><br><img src=x onerror=a()> <jo@a.com> <b style="color: red">"R&D"';
    expect(markup`<p>${name}, ${3}${null}</p>`).toBe(
      '<p>Tom &amp; Jo&#39;s &lt;b&gt;B&lt;/b&gt; &lt;img src=x onerror=a()&gt; &lt;jo@a.com&gt; ' +
        '&lt;b style=&quot;color: red&quot;&gt;&quot;R&amp;D&quot;, 3</p>',
    );
    expect(markup`${'محمد'}: ${'-$5'}`).toBe('<bdi>محمد</bdi>: -$5');
    // The isolated run ends before the |, so the amount stays outside it.
    expect(markup`${'محمد علي | $85.00'}`).toBe('<bdi>محمد علي</bdi> | $85.00');
  });
});
