/*
 * Turns a list of parts into the bytes of an A4 PDF with pdfmake. Loading the module sets
 * pdfmake's shared fonts and access policies, so they hold before anything is printed. The parts
 * go through `stackOf` to `contentOf`, which picks a builder by the key a part has, and `tableOf`
 * calls `stackOf` again for cells that hold parts, so layouts can nest. `print` turns the finished
 * definition into bytes, and `pictureOf` also uses it to try out pictures.
 */
import { readFileSync } from 'node:fs';
import pdfmake from 'pdfmake';
import type {
  Content,
  CustomTableLayout,
  Table,
  TableCell,
  TDocumentDefinitions,
} from 'pdfmake/interfaces.js';
import { INK, LINE, paragraphs, toPrintable, QUIET } from './pdf-looks.ts';
import { markupContent } from './pdf-markup.ts';
import type { PdfCell, PdfColumn, PdfPart, PdfPicture, PdfRows } from './pdf-parts.ts';

/**
 * Finds the font inside the installed package and reads it at once, so a missing file fails the
 * import of this module rather than a later document.
 */
const font = (name: string) =>
  readFileSync(new URL(import.meta.resolve(`pdfmake/fonts/Roboto/Roboto-${name}.ttf`)));
pdfmake.setFonts({
  Roboto: {
    normal: font('Regular'),
    bold: font('Medium'),
    italics: font('Italic'),
    bolditalics: font('MediumItalic'),
  },
});
// Documents come with everything they need, so no text in them can make the service load an address or read a file.
pdfmake.setUrlAccessPolicy(() => false);
pdfmake.setLocalAccessPolicy(() => false);

const MARGIN = 48;

export async function writePdf(title: string, parts: readonly PdfPart[]): Promise<Uint8Array> {
  return print({
    info: { title: toPrintable(title) },
    pageSize: 'A4',
    pageMargins: [MARGIN, MARGIN, MARGIN, MARGIN + 12],
    defaultStyle: { font: 'Roboto', fontSize: 10, lineHeight: 1.2, color: INK },
    content: await stackOf(parts),
    // A single page gets an empty footer. The extra 12 in the bottom margin gives the page number
    // room.
    footer: (page, count) => ({
      text: count > 1 ? `Page ${page} of ${count}` : '',
      margin: [MARGIN, 16, MARGIN, 0],
      alignment: 'right',
      fontSize: 8,
      color: QUIET,
    }),
    // Keeps a heading on the same page as the text below it.
    pageBreakBefore: (node, { getFollowingNodesOnPage }) =>
      node.headlineLevel === 1 && getFollowingNodesOnPage().length === 0,
  });
}

const print = (document: TDocumentDefinitions): Promise<Uint8Array> =>
  pdfmake.createPdf(document).getBuffer();

/**
 * Builds the parts concurrently but keeps their order. The first one gets no space above it, so
 * parts within a table cell start at its top edge.
 */
const stackOf = async (parts: readonly PdfPart[]): Promise<Content[]> =>
  Promise.all(
    parts.map(async (part, index) => ({
      stack: [await contentOf(part)],
      marginTop: index === 0 ? 0 : 'heading' in part || 'title' in part ? 24 : 10,
    })),
  );

/**
 * Each kind of part is recognised by a key that no other kind has. A new kind needs such a key
 * too, and a check above the last line, which takes whatever is left as a picture.
 */
async function contentOf(part: PdfPart): Promise<Content> {
  if ('sender' in part) return letterhead(part.sender, part.lines, part.logo);
  if ('title' in part) {
    const { title, value } = part;
    const columns = [
      { text: toPrintable(title), width: value ? '60%' : '100%' },
      ...(value ? [{ text: toPrintable(value), width: '40%', alignment: 'right' as const }] : []),
    ];
    return { columns, fontSize: 20, bold: true };
  }
  // `pageBreakBefore` in `writePdf` looks for this `headlineLevel`.
  if ('heading' in part)
    return { text: toPrintable(part.heading), fontSize: 13, bold: true, headlineLevel: 1 };
  if ('text' in part) return paragraphs(part.text);
  if ('markup' in part) return markupContent(part.markup).map((text) => ({ stack: [text], marginBottom: 4 }));
  if ('facts' in part) return factsOf(part.facts);
  if ('totals' in part) return totalsOf(part.totals);
  if ('columns' in part) return tableOf(part.columns, part.rows);
  // The picture keeps its proportions within this box. With a width of 200 the box is 200 by 300,
  // so a picture three times as tall as wide becomes 100 by 300.
  return pictureOf(part.picture, part.width, part.width * 1.5);
}

async function letterhead(name: string, lines: readonly string[], logo: PdfPicture): Promise<Content> {
  return {
    columns: [
      {
        width: '70%',
        stack: [
          { text: toPrintable(name), fontSize: 15, bold: true, marginBottom: 2 },
          ...lines.filter(Boolean).map((text) => ({ text: toPrintable(text), color: QUIET })),
        ],
      },
      { width: '30%', stack: [await pictureOf(logo, 130, 52)], alignment: 'right' },
    ],
    marginBottom: 14,
  };
}

/** Thin lines between the rows, and texts aligned with those around the table. */
const ROWS: CustomTableLayout = {
  hLineWidth: (line, { table }) => (line === 0 || line === table.body.length ? 0 : 0.5),
  hLineColor: () => LINE,
  vLineWidth: () => 0,
  paddingLeft: (column) => (column === 0 ? 0 : 6),
  paddingRight: (column, { table }) => (column === (table.widths?.length ?? 0) - 1 ? 0 : 6),
  paddingTop: () => 6,
  paddingBottom: () => 5,
};

/** The library fails on a table without rows. */
const gridOf = (widths: string[], body: TableCell[][], further: Partial<Table> = {}): Content =>
  body.length ? { table: { widths, body, ...further }, layout: ROWS } : '';

function factsOf(rows: PdfRows): Content {
  // A value of nothing but spaces counts as missing. If no row remains, `gridOf` returns an empty
  // text.
  const body = rows
    .filter(([, value]) => value.trim())
    .map(([label, value]) => [{ text: toPrintable(label), color: QUIET }, paragraphs(value)]);
  return gridOf(['28%', '72%'], body);
}

function totalsOf(rows: PdfRows): Content {
  const body = rows.map(([label, value], index) => {
    const looks = index === rows.length - 1 ? { bold: true, fontSize: 12 } : {};
    return [
      { text: toPrintable(label), ...looks },
      { text: toPrintable(value), alignment: 'right' as const, ...looks },
    ];
  });
  // The empty left half pushes the sums to the right, and `unbreakable` keeps them together on one
  // page.
  return {
    columns: [
      { width: '50%', text: '' },
      { width: '50%', stack: [gridOf(['50%', '50%'], body)], unbreakable: true },
    ],
  };
}

async function tableOf(
  columns: readonly PdfColumn[],
  rows: readonly (readonly PdfCell[])[],
): Promise<Content> {
  const isTitled = columns.some(({ title }) => title);
  // Shares of 2, 1 and 1 add up to 4, which gives widths of 50%, 25% and 25%.
  const all = columns.reduce((sum, { share = 1 }) => sum + share, 0);
  const body = await Promise.all(
    rows.map((row) =>
      Promise.all(
        columns.map(async ({ isNumber }, index) => {
          // A row shorter than the columns is filled up with empty cells, and surplus cells are
          // dropped.
          const cell = row[index] ?? '';
          const content = typeof cell === 'string' ? paragraphs(cell) : await stackOf(cell);
          return { stack: content, alignment: isNumber ? ('right' as const) : ('left' as const) };
        }),
      ),
    ),
  );
  const head = columns.map(({ title = '', isNumber }) => ({
    stack: [{ text: toPrintable(title), bold: true, color: QUIET, fontSize: 9 }],
    alignment: isNumber ? ('right' as const) : ('left' as const),
  }));
  // Fixed widths, as a long word would push the other columns off the page.
  const widths = columns.map(({ share = 1 }) => `${(100 * share) / all}%`);
  // With titles, the body has at least the head row, so a table without rows still shows its
  // titles. Without titles and rows, nothing is drawn.
  return gridOf(widths, isTitled ? [head, ...body] : body, {
    headerRows: isTitled ? 1 : 0,
    keepWithHeaderRows: 1,
    dontBreakRows: true,
  });
}

async function pictureOf(picture: PdfPicture, width: number, height: number): Promise<Content> {
  if (!picture) return '';
  const data = Buffer.from(picture.content);
  const fit: [number, number] = [width, height];
  // Created for each use, as the library changes what it is given.
  const make = (): Content =>
    picture.type === 'image/svg+xml'
      ? { svg: data.toString(), fit }
      : { image: `data:${picture.type};base64,${data.toString('base64')}`, fit };
  // The `await` is needed here, as a rejected promise would otherwise pass by this `catch`.
  try {
    // Try the picture by itself, as a damaged one would break the whole document.
    await print({ content: [make()] });
    return make();
  } catch {
    return '';
  }
}
