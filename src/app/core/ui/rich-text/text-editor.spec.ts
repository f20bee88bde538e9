/*
 * Sets markup or links in a real editor and compares the HTML that it returns.
 */
import { TextEditor } from './text-editor';

describe('TextEditor', () => {
  let editor: TextEditor;
  beforeEach(() => {
    // The place has to be in the document, as a detached element can't take the focus that `link`
    // asks for.
    const place = document.body.appendChild(document.createElement('div'));
    editor = new TextEditor(place, 'Message', () => undefined);
  });

  it('returns the text without scripts, or "" if there are no words', () => {
    const link = '<a href="https://example.com/" rel="noopener noreferrer" target="_blank">here</a>';
    const cases: [written: string, read: string][] = [
      [
        '<p>Hello <b>you</b></p><p><br></p><p>Bye</p>',
        '<p>Hello <strong>you</strong></p><p><br></p><p>Bye</p>',
      ],
      ['<ul><li>one</li><li>two</li></ul>', '<ul><li>one</li><li>two</li></ul>'],
      ['<p>See <a href="https://example.com/">here</a></p>', `<p>See ${link}</p>`],
      ['<p>1 &lt; 2 &amp; <i onclick="x()">3</i></p>', '<p>1 &lt; 2 &amp; <em>3</em></p>'],
      ['<script>alert(1)</script><p>a</p>', '<p>a</p>'],
      ['<p><br></p>', ''],
      ['<p> </p><p>&nbsp;</p>', ''],
      ['', ''],
    ];
    // The cases share one editor, so they also show that setting a text replaces the one before.
    for (const [written, read] of cases) {
      editor.markup = written;
      expect(editor.markup, written).toBe(read);
    }
  });

  // In the first, the "@" comes before any slash, which makes it an email address. In the second,
  // a slash comes first, so it is a website.
  it.each([
    ["jo.o'brien@a.com?subject=Trial", "mailto:jo.o'brien@a.com?subject=Trial"],
    ['youtube.com/@northlane', 'https://youtube.com/@northlane'],
  ])('links %s to %s', (typed, address) => {
    editor.link(typed);
    expect(editor.markup).toContain(`<a href="${address}"`);
  });
});
