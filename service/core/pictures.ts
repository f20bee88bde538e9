type Size = readonly [width: number, height: number];

interface Kind {
  /** How the file begins, each byte read as a sign. */
  readonly start: RegExp;
  readonly type: string;
  readonly extension: string;
  /** What it says of its size. A few bytes can stand for more pixels than a phone has room for. */
  readonly size: (bytes: Buffer) => Size;
}

const KINDS: readonly Kind[] = [
  {
    start: /^\x89PNG/,
    type: 'image/png',
    extension: 'png',
    size: (bytes) => [bytes.readUInt32BE(16), bytes.readUInt32BE(20)],
  },
  { start: /^\xff\xd8\xff/, type: 'image/jpeg', extension: 'jpg', size: sizeOfJpeg },
  { start: /^GIF8/, type: 'image/gif', extension: 'gif', size: sizeOfGif },
  { start: /^RIFF.{4}WEBP/s, type: 'image/webp', extension: 'webp', size: sizeOfWebp },
];

/** Goes by what the file holds, whatever its name and declared type say. Nothing for what no browser can show. */
export function pictureIn(
  content: Uint8Array,
): { readonly type: string; readonly extension: string; readonly pixels: number } | undefined {
  const bytes = Buffer.from(content.buffer, content.byteOffset, content.byteLength);
  const start = bytes.toString('latin1', 0, 12);
  const kind = KINDS.find((one) => one.start.test(start));
  try {
    if (!kind) return undefined;
    const [width, height] = kind.size(bytes);
    return { type: kind.type, extension: kind.extension, pixels: width * height };
  } catch {
    return undefined; // It ends too early.
  }
}

/** Among its parts, each of which names its length, the first that begins a picture. */
function sizeOfJpeg(bytes: Buffer): Size {
  for (let at = 2; ; at += bytes.readUInt16BE(at)) {
    while (bytes.readUInt8(at) !== 0xff) at++;
    while (bytes.readUInt8(at) === 0xff) at++;
    const part = bytes.readUInt8(at++);
    if (part >= 0xc0 && part <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(part))
      return [bytes.readUInt16BE(at + 5), bytes.readUInt16BE(at + 3)];
  }
}

/** Browsers make room for the first of its frames, whatever the whole claims. */
function sizeOfGif(bytes: Buffer): Size {
  const looks = bytes.readUInt8(10);
  let at = 13 + (looks & 0x80 ? 3 * 2 ** ((looks & 7) + 1) : 0);
  while (bytes.readUInt8(at) === 0x21) {
    at += 2;
    while (bytes.readUInt8(at)) at += bytes.readUInt8(at) + 1;
    at++;
  }
  return [
    Math.max(bytes.readUInt16LE(6), bytes.readUInt16LE(at + 5)),
    Math.max(bytes.readUInt16LE(8), bytes.readUInt16LE(at + 7)),
  ];
}

function sizeOfWebp(bytes: Buffer): Size {
  const form = bytes.toString('latin1', 12, 16);
  if (form === 'VP8X') return [bytes.readUIntLE(24, 3) + 1, bytes.readUIntLE(27, 3) + 1];
  if (form === 'VP8 ') return [bytes.readUInt16LE(26) & 0x3fff, bytes.readUInt16LE(28) & 0x3fff];
  const sides = bytes.readUInt32LE(21);
  return [(sides & 0x3fff) + 1, ((sides >>> 14) & 0x3fff) + 1];
}
