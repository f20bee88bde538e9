import { markup } from './markup';

describe('markup', () => {
  it('leaves only plain formatting in the values of a message', () => {
    const name =
      'Tom &amp; Jo&#39;s <b>B</b><br><img src=x onerror=a()> <jo@a.com> <b style="color: red">"R&D"';
    expect(markup`<p>${name}, ${3}${null}</p>`).toBe(
      '<p>Tom &amp; Jo&#39;s <b>B</b> &lt;img src=x onerror=a()&gt; &lt;jo@a.com&gt; ' +
        '&lt;b style=&quot;color: red&quot;&gt;&quot;R&amp;D&quot;, 3</p>',
    );
  });
});
