import { isTooLarge, pictureIn } from '../../src/app/core/records/pictures.ts';
import { newSecret } from './passwords.ts';
import { refuse } from './refusal.ts';
import type { Store } from './store.ts';

/** A file to show or download. */
export interface FileToSend {
  readonly type: string;
  /** The file name for downloads. */
  readonly title: string;
  readonly content: Uint8Array;
}

interface StoredFile extends FileToSend {
  readonly name: string;
}

/**
 * Replaces the service's own address in stored records, so that they survive a change of port. Replies contain the real
 * address.
 */
export const ORIGIN_PLACEHOLDER = 'https://service.invalid';
export const FILES_PATH = '/pts/files/';
const FILES = ORIGIN_PLACEHOLDER + FILES_PATH;

/** Types that browsers can show. Other files are always downloaded. */
const SHOWN = ['image/png', 'image/jpeg', 'image/gif', 'image/webp', 'image/svg+xml', 'application/pdf'];

export class Files {
  readonly #store: Store;

  constructor(store: Store) {
    this.#store = store;
  }

  /** Stores the file at an address that can't be guessed, and returns that address. */
  add(content: Uint8Array, type: string, title: string, extension = ''): string {
    const name = `${newSecret()}${extension && `.${extension}`}`;
    this.#store.database
      .prepare('INSERT INTO files (name, type, title, content) VALUES (?, ?, ?, ?)')
      .run(name, type, title, content);
    return FILES + name;
  }

  addPicture(content: Uint8Array): string {
    const picture = pictureIn(content);
    if (!picture) throw refuse('This file is not a picture.');
    const { type, extension, pixels } = picture;
    if (isTooLarge(pixels)) throw refuse('This picture is too large. Please choose a smaller one.');
    return this.add(content, type, 'photo', extension);
  }

  find(name: string): StoredFile | undefined {
    const row = this.#store.database.prepare('SELECT * FROM files WHERE name = ?').get(name);
    return (
      row && {
        name,
        type: String(row['type']),
        title: String(row['title']),
        content: row['content'] as Uint8Array,
      }
    );
  }

  /** The file with an address from a record. */
  at(address: string | null | undefined): StoredFile | undefined {
    return address?.startsWith(FILES) ? this.find(address.slice(FILES.length)) : undefined;
  }

  /** Gives the file a new address, so that the old one no longer works. */
  move(address: string): string {
    const former = address.slice(FILES.length);
    const name = former.replace(/^[^.]*/, newSecret());
    this.#store.database.prepare('UPDATE files SET name = ? WHERE name = ?').run(name, former);
    return FILES + name;
  }

  remove(address: string | null | undefined): void {
    if (address?.startsWith(FILES)) {
      this.#store.database.prepare('DELETE FROM files WHERE name = ?').run(address.slice(FILES.length));
    }
  }
}

export function fileResponse({ type, title, content }: FileToSend, keep: boolean): Response {
  const shown = SHOWN.includes(type);
  // In this header, an apostrophe separates the name from its encoding.
  const name = encodeURIComponent(title).replaceAll("'", '%27');
  return new Response(content as Uint8Array<ArrayBuffer>, {
    headers: {
      'Content-Type': shown ? type : 'application/octet-stream',
      'Content-Disposition': `${shown ? 'inline' : 'attachment'}; filename*=UTF-8''${name}`,
      'X-Content-Type-Options': 'nosniff',
      // SVG pictures can contain scripts, which mustn't run.
      ...(type === 'image/svg+xml' && {
        'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
      }),
      'Cache-Control': keep ? 'private, max-age=31536000, immutable' : 'no-store',
    },
  });
}
