/** A text on a line: it begins `left` points from the margin, or ends at the right margin. */
export interface PdfText {
  readonly text: string;
  readonly size?: number;
  readonly isBold?: boolean;
  readonly left?: number;
  readonly isRight?: boolean;
}

const PAGE = { width: 595, height: 842, margin: 56 };
const USUAL_SIZE = 11;

/** A plain page of A4 size, line by line, in a font that every reader has. */
export function pdfOf(title: string, lines: readonly (readonly PdfText[])[]): Uint8Array {
  let top = PAGE.height - PAGE.margin;
  const drawn = lines.flatMap((line) => {
    top -= Math.max(USUAL_SIZE, ...line.map(({ size = 0 }) => size)) * 1.6;
    return line.map((text) => draw(text, top));
  });
  const content = drawn.join('\n');
  const font = (name: string) =>
    `<< /Type /Font /Subtype /Type1 /BaseFont /${name} /Encoding /WinAnsiEncoding >>`;
  return fileOf([
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 ${PAGE.width} ${PAGE.height}] /Contents 4 0 R
/Resources << /Font << /F1 5 0 R /F2 6 0 R >> >> >>`,
    `<< /Length ${content.length} >>\nstream\n${content}\nendstream`,
    font('Helvetica'),
    font('Helvetica-Bold'),
    `<< /Title (${escaped(title)}) >>`,
  ]);
}

/** The objects, numbered from 1, with the table that tells readers where each begins. */
function fileOf(objects: readonly string[]): Uint8Array {
  let file = '%PDF-1.4\n';
  const places = objects.map((object, place) => {
    const start = file.length;
    file += `${place + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(start).padStart(10, '0')} 00000 n \n`;
  });
  const count = objects.length + 1;
  const table = `xref\n0 ${count}\n0000000000 65535 f \n${places.join('')}`;
  const trailer = `trailer\n<< /Size ${count} /Root 1 0 R /Info ${objects.length} 0 R >>`;
  return Buffer.from(`${file}${table}${trailer}\nstartxref\n${file.length}\n%%EOF\n`, 'latin1');
}

function draw({ text, size = USUAL_SIZE, isBold = false, left = 0, isRight = false }: PdfText, y: number) {
  const x = isRight ? PAGE.width - PAGE.margin - widthOf(text, size) : PAGE.margin + left;
  return `BT /${isBold ? 'F2' : 'F1'} ${size} Tf ${x.toFixed(1)} ${y.toFixed(1)} Td (${escaped(text)}) Tj ET`;
}

/** Exact for figures, which are what stands at the right. */
function widthOf(text: string, size: number): number {
  const widths = [...text].map((sign) => (/[.,\s]/.test(sign) ? 0.278 : sign === '-' ? 0.333 : 0.556));
  return widths.reduce((sum, width) => sum + width, 0) * size;
}

/** Signs that the font's alphabet has outside Latin-1. */
const FURTHER = new Map<string, string>(
  Object.entries({
    '€': '\x80',
    '‘': '\x91',
    '’': '\x92',
    '“': '\x93',
    '”': '\x94',
    '–': '\x96',
    '—': '\x97',
  }),
);

function escaped(text: string): string {
  const signs = [...text.normalize('NFC')].map((sign) => {
    if (/[\x20-\x7e\xa0-\xff]/.test(sign)) return sign;
    const [plain = ''] = sign.normalize('NFD');
    return FURTHER.get(sign) ?? (/[\x20-\x7e]/.test(plain) ? plain : '?');
  });
  return signs.join('').replace(/[\\()]/g, '\\$&');
}
