type Size = readonly [width: number, height: number];

interface PictureFormat {
  /** Matches the first bytes of the file, each read as a character. */
  readonly start: RegExp;
  readonly type: string;
  readonly extension: string;
  /** Reads the size from the file header. A file of a few bytes can need more memory than a phone has. */
  readonly size: (bytes: DataView) => Size;
}

const FORMATS: readonly PictureFormat[] = [
  {
    start: /^\x89PNG/,
    type: 'image/png',
    extension: 'png',
    size: (bytes) => [bytes.getUint32(16), bytes.getUint32(20)],
  },
  { start: /^\xff\xd8\xff/, type: 'image/jpeg', extension: 'jpg', size: sizeOfJpeg },
  { start: /^GIF8/, type: 'image/gif', extension: 'gif', size: sizeOfGif },
  { start: /^RIFF.{4}WEBP/s, type: 'image/webp', extension: 'webp', size: sizeOfWebp },
];

interface Picture {
  readonly type: string;
  readonly extension: string;
  readonly pixels: number;
}

/** The largest picture that an iPhone can show. The app uploads far smaller ones. */
const MAX_PIXELS = 4096 * 4096;

export const isTooLarge = (pixels: number): boolean => pixels > MAX_PIXELS;

/**
 * Detects the format from the content, not from the file name or type. Undefined if browsers can't show it.
 */
export function pictureIn(content: Uint8Array): Picture | undefined {
  const bytes = new DataView(content.buffer, content.byteOffset, content.byteLength);
  const start = String.fromCharCode(...content.subarray(0, 12));
  const format = FORMATS.find((one) => one.start.test(start));
  try {
    if (!format) return undefined;
    const [width, height] = format.size(bytes);
    return { type: format.type, extension: format.extension, pixels: width * height };
  } catch {
    return undefined; // The file is incomplete.
  }
}

/**
 * Returns the number of pixels of a picture embedded in a "data:" URL, and 0 for other URLs. Returns Infinity
 * for anything but a photo, as even a short SVG can freeze a browser for minutes.
 */
export function embeddedPixels(address: string): number {
  const [, data] = /^\s*data:[^,]*,(.*)/is.exec(address) ?? [];
  if (data === undefined) return 0;
  try {
    return pictureIn(Uint8Array.from(atob(data), (sign) => sign.charCodeAt(0)))?.pixels ?? Infinity;
  } catch {
    return Infinity;
  }
}

/** Skips from section to section by their length, until the one that contains the size. */
function sizeOfJpeg(bytes: DataView): Size {
  for (let offset = 2; ; offset += bytes.getUint16(offset)) {
    while (bytes.getUint8(offset) !== 0xff) offset++;
    while (bytes.getUint8(offset) === 0xff) offset++;
    const part = bytes.getUint8(offset++);
    if (part >= 0xc0 && part <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(part))
      return [bytes.getUint16(offset + 5), bytes.getUint16(offset + 3)];
  }
}

/** The first frame can be larger than the size in the header, and browsers reserve memory for it. */
function sizeOfGif(bytes: DataView): Size {
  const flags = bytes.getUint8(10);
  let offset = 13 + (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0);
  while (bytes.getUint8(offset) === 0x21) {
    offset += 2;
    while (bytes.getUint8(offset)) offset += bytes.getUint8(offset) + 1;
    offset++;
  }
  return [
    Math.max(bytes.getUint16(6, true), bytes.getUint16(offset + 5, true)),
    Math.max(bytes.getUint16(8, true), bytes.getUint16(offset + 7, true)),
  ];
}

/** WebP has three variants: "VP8X", "VP8 " and "VP8L". */
function sizeOfWebp(bytes: DataView): Size {
  const form = bytes.getUint8(15);
  if (form === 0x58)
    return [(bytes.getUint32(24, true) & 0xffffff) + 1, (bytes.getUint32(26, true) >>> 8) + 1];
  if (form === 0x20) return [bytes.getUint16(26, true) & 0x3fff, bytes.getUint16(28, true) & 0x3fff];
  const sides = bytes.getUint32(21, true);
  return [(sides & 0x3fff) + 1, ((sides >>> 14) & 0x3fff) + 1];
}
