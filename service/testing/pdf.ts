/*
 * Extracts the text of a PDF without a PDF library, for files laid out the way these patterns
 * expect. It indexes the objects by number, builds a table of letters for each font, then
 * translates the glyphs that each page draws.
 */
import { inflateSync } from 'node:zlib';

const refs = (text: string, name: string) =>
  [...text.matchAll(new RegExp(`/${name} (\\d+) 0 R`, 'g'))].map(([, id = '']) => id);

/** The text of each page. */
export function pagesOf(file: Uint8Array): string[] {
  // Latin-1 keeps each byte as one character, so compressed streams survive the way to text and
  // back.
  const objects = new Map<string, string>();
  for (const [, id = '', body = ''] of Buffer.from(file)
    .toString('latin1')
    .matchAll(/^(\d+) 0 obj\n(.*?)\nendobj$/gms)) {
    objects.set(id, body);
  }
  const object = (id = '') => objects.get(id) ?? '';
  const stream = (id = '') => {
    const [, data = ''] = /stream\n(.*)\nendstream/s.exec(object(id)) ?? [];
    return inflateSync(Buffer.from(data, 'latin1')).toString('latin1');
  };
  // Texts are stored as glyph numbers, which each font maps to letters.
  const fonts = new Map<string, readonly string[]>();
  for (const body of objects.values()) {
    for (const [, name = '', id] of body.matchAll(/\/(F\d+) (\d+) 0 R/g)) {
      const [map] = refs(object(id), 'ToUnicode');
      // A letter's position in the list is its glyph number.
      const letters = [...stream(map).matchAll(/\[(<.*?>)\]/gs)].flatMap(([, list = '']) =>
        list.match(/[\da-f]+/gi),
      );
      // The codes are big-endian UTF-16, but Node decodes little-endian, so the bytes are swapped:
      // 0041 becomes 4100, which reads as "A".
      fonts.set(
        name,
        letters.map((code) =>
          Buffer.from(code ?? '', 'hex')
            .swap16()
            .toString('utf16le'),
        ),
      );
    }
  }
  // The word boundary leaves out /Pages, the node that groups pages.
  const pages = [...objects.values()].filter((body) => /\/Type \/Page\b/.test(body));
  return pages.map((page) => {
    let font: readonly string[] = [];
    const drawn = stream(refs(page, 'Contents')[0]).matchAll(/\/(F\d+) [\d.]+ Tf|\[(.*)\] TJ|ET/g);
    return [...drawn]
      .map(([, name, glyphs]) => {
        // A font stays in use until the next one is set.
        if (name) font = fonts.get(name) ?? [];
        if (!glyphs) return '';
        // Four hex digits make one glyph: <00030005> gives entries 3 and 5 of the font. Spacing
        // numbers between the brackets are skipped.
        const codes = [...glyphs.matchAll(/<([\da-f]+)>/gi)].flatMap(
          ([, hex = '']) => hex.match(/.{4}/g) ?? [],
        );
        return codes.map((code) => font[parseInt(code, 16)]).join('');
      })
      .join('');
  });
}
