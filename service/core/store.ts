import { DatabaseSync } from 'node:sqlite';
import type { StatementSync } from 'node:sqlite';
import { refuse } from './refusal.ts';
import { omit } from './values.ts';

/** A record with its id. It is deeply frozen, as all readers share it. */
export type Stored<T> = Readonly<T> & { readonly id: string };

type Shelf = Map<string, Stored<object>>;

const SCHEMA = `
  PRAGMA journal_mode = WAL;
  PRAGMA synchronous = FULL;
  CREATE TABLE IF NOT EXISTS records (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    business TEXT NOT NULL,
    kind TEXT NOT NULL,
    data TEXT NOT NULL
  );
  CREATE INDEX IF NOT EXISTS records_by_kind ON records (business, kind);
  CREATE TABLE IF NOT EXISTS files (name TEXT PRIMARY KEY, type TEXT NOT NULL, title TEXT NOT NULL, content BLOB NOT NULL);
  CREATE TABLE IF NOT EXISTS passwords (person TEXT PRIMARY KEY, hash TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS sessions (token TEXT PRIMARY KEY, person TEXT NOT NULL, data TEXT NOT NULL);
`;

/**
 * Stores JSON records by business and kind in SQLite. All kinds share one sequence of ids. Records stay in memory once
 * they have been read, so that long lists are quick. Every write goes to the file at once.
 */
export class Store {
  readonly database: DatabaseSync;
  #shelves = new Map<string, Shelf>();
  /** During a preview: the records as they were before it. */
  #beforePreview: ReadonlyMap<string, Shelf> | undefined;
  readonly #version: StatementSync;
  readonly #insert: StatementSync;
  readonly #update: StatementSync;
  readonly #remove: StatementSync;
  readonly #select: StatementSync;
  readonly #next: StatementSync;
  #lastVersion: unknown;
  #inTransaction = false;
  /** The kinds that the transaction has written to. They are read again if it fails. */
  readonly #written = new Set<string>();
  #isCacheCleared = false;

  /** With `content`, the serialized database of another store, it starts as a copy in memory. */
  constructor(file: string, content?: Uint8Array) {
    this.database = new DatabaseSync(file, { timeout: 5000 });
    if (content) this.database.deserialize(content);
    this.database.exec(SCHEMA);
    this.#version = this.database.prepare('PRAGMA data_version');
    this.#insert = this.database.prepare('INSERT INTO records (business, kind, data) VALUES (?, ?, ?)');
    this.#update = this.database.prepare('UPDATE records SET data = ? WHERE id = ?');
    this.#remove = this.database.prepare('DELETE FROM records WHERE id = ?');
    this.#select = this.database.prepare(
      'SELECT id, data FROM records WHERE business = ? AND kind = ? ORDER BY id',
    );
    this.#next = this.database.prepare(
      "UPDATE sqlite_sequence SET seq = seq + 1 WHERE name = 'records' RETURNING seq",
    );
  }

  /** Throws if nothing can be stored, or if the stored data is damaged. */
  check(): void {
    const [{ quick_check } = {}] = this.database.prepare('PRAGMA quick_check(1)').all();
    if (quick_check !== 'ok') throw new Error(String(quick_check));
    // Only a real write shows that the disk is full. This one skips an id.
    this.database.exec('UPDATE sqlite_sequence SET seq = seq + 1');
  }

  collection<T extends object>(business: string, kind: string): Collection<T> {
    return new Collection<T>(this, business, kind);
  }

  /** The only record of this kind in a business, completed with the defaults. */
  setting<T extends object>(business: string, kind: string, defaults: T): T {
    const [saved] = this.collection<Partial<T>>(business, kind).all();
    return saved ? { ...defaults, ...omit(saved, 'id') } : defaults;
  }

  /** Undoes every write of `work` if it throws an error. */
  transaction<T>(work: () => T): T {
    if (this.#inTransaction) return work();
    this.database.exec('BEGIN IMMEDIATE');
    this.#inTransaction = true;
    this.#written.clear();
    this.#isCacheCleared = false;
    try {
      this.#refreshIfChanged();
      const result = work();
      this.database.exec('COMMIT');
      return result;
    } catch (error) {
      // The records in memory contain writes that have failed, so read them again.
      if (this.#isCacheCleared) this.#shelves.clear();
      for (const key of this.#written) this.#shelves.delete(key);
      // SQLite ends the transaction itself if the disk is full.
      if (this.database.isTransaction) this.database.exec('ROLLBACK');
      throw error;
    } finally {
      this.#inTransaction = false;
    }
  }

  /**
   * Returns the result of `work` and undoes its writes. A question can thus say what will happen before the user
   * confirms.
   */
  preview<T>(work: () => T): T {
    return this.transaction(() => {
      const [shelves, beforePreview] = [this.#shelves, this.#beforePreview];
      this.#beforePreview = shelves;
      this.#shelves = new Map(shelves);
      this.database.exec('SAVEPOINT preview');
      try {
        return work();
      } finally {
        this.#shelves = shelves;
        this.#beforePreview = beforePreview;
        if (this.database.isTransaction) this.database.exec('ROLLBACK TO preview; RELEASE preview');
      }
    });
  }

  /** Reads all records again if another process has changed them, as the app can be started twice on the same data. */
  #refreshIfChanged(): void {
    const version = this.#version.get()?.['data_version'];
    if (version !== this.#lastVersion) this.#shelves.clear();
    this.#lastVersion = version;
  }

  shelf(business: string, kind: string): Shelf {
    if (!this.#inTransaction) this.#refreshIfChanged();
    const key = keyOf(business, kind);
    let shelf = this.#shelves.get(key);
    if (!shelf) {
      const rows = this.#select.all(business, kind);
      shelf = new Map(rows.map((row) => [String(row['id']), thaw(String(row['id']), String(row['data']))]));
      this.#shelves.set(key, shelf);
    }
    return shelf;
  }

  /** The records to write to. A preview gets a copy, as reading them again afterwards would take too long. */
  #shelfToWrite(business: string, kind: string): Shelf {
    const key = keyOf(business, kind);
    this.#written.add(key);
    const shelf = this.shelf(business, kind);
    if (shelf !== this.#beforePreview?.get(key)) return shelf;
    const copy = new Map(shelf);
    this.#shelves.set(key, copy);
    return copy;
  }

  /** An id for a part of a record that requests refer to, such as a client's spot in an event. */
  nextId(): string {
    return String(this.#next.get()?.['seq']);
  }

  insert(business: string, kind: string, data: object): Stored<object> {
    const shelf = this.#shelfToWrite(business, kind);
    const text = JSON.stringify(data);
    const { lastInsertRowid } = this.#insert.run(business, kind, text);
    const record = thaw(String(lastInsertRowid), text);
    shelf.set(record.id, record);
    return record;
  }

  update(business: string, kind: string, id: string, data: object): Stored<object> {
    const text = JSON.stringify(data);
    this.#update.run(text, Number(id));
    const record = thaw(id, text);
    this.#shelfToWrite(business, kind).set(id, record);
    return record;
  }

  remove(business: string, kind: string, id: string): void {
    this.#remove.run(Number(id));
    this.#shelfToWrite(business, kind).delete(id);
  }

  /** Deletes the records whose `field` contains a deleted id, except for the kinds to keep. */
  removeAbout(business: string, field: string, id: string, keptKinds: readonly string[] = []): void {
    this.database
      .prepare(
        'DELETE FROM records WHERE business = ? AND json_extract(data, ?) = ? AND kind NOT IN (SELECT value FROM json_each(?))',
      )
      .run(business, `$.${field}`, id, JSON.stringify(keptKinds));
    this.#clearCache();
  }

  /** Replaces a deleted id in the `field` of every record. */
  replaceMentions(business: string, field: string, id: string, instead: string | null): void {
    this.database
      .prepare(
        'UPDATE records SET data = json_set(data, $field, $instead) WHERE business = $business AND json_extract(data, $field) = $id',
      )
      .run({ field: `$.${field}`, instead, business, id });
    this.#clearCache();
  }

  /** Whether any record of the business contains this id in `field`. */
  isReferenced(business: string, field: string, id: string): boolean {
    const found = this.database
      .prepare(
        'SELECT 1 FROM records WHERE business = $business AND json_extract(data, $field) = $id LIMIT 1',
      )
      .get({ field: `$.${field}`, business, id });
    return found !== undefined;
  }

  /** Called after a write to several kinds. If the transaction fails, everything is cleared again. */
  #clearCache(): void {
    this.#shelves.clear();
    this.#isCacheCleared = true;
  }

  close(): void {
    this.database.close();
  }
}

/** The records of one kind in one business. */
export class Collection<T extends object> {
  readonly #store: Store;
  readonly #business: string;
  readonly #kind: string;

  constructor(store: Store, business: string, kind: string) {
    this.#store = store;
    this.#business = business;
    this.#kind = kind;
  }

  /** In the order in which they were added. */
  all(): Stored<T>[] {
    return [...this.#shelf.values()];
  }

  get size(): number {
    return this.#shelf.size;
  }

  where(test: (record: Stored<T>) => boolean): Stored<T>[] {
    return this.all().filter(test);
  }

  find(id: unknown): Stored<T> | undefined {
    return this.#shelf.get(String(id));
  }

  /** Refuses the request if there is no such record. */
  get(id: unknown): Stored<T> {
    const record = this.find(id);
    if (!record) throw refuse('This no longer exists.', { gone: String(id) });
    return record;
  }

  add(data: T): Stored<T> {
    return this.#store.insert(this.#business, this.#kind, data) as Stored<T>;
  }

  /** Fields that aren't given keep their values. */
  change(id: unknown, changes: Partial<T>): Stored<T> {
    const record = this.get(id);
    return this.#store.update(this.#business, this.#kind, record.id, { ...record, ...changes }) as Stored<T>;
  }

  remove(id: unknown): void {
    this.#store.remove(this.#business, this.#kind, this.get(id).id);
  }

  get #shelf(): Map<string, Stored<T>> {
    return this.#store.shelf(this.#business, this.#kind) as Map<string, Stored<T>>;
  }
}

const keyOf = (business: string, kind: string) => `${business}/${kind}`;

function thaw(id: string, text: string): Stored<object> {
  return freeze({ ...(JSON.parse(text) as object), id });
}

function freeze<T extends object>(value: T): T {
  for (const part of Object.values(value)) if (part && typeof part === 'object') freeze(part as object);
  return Object.freeze(value);
}
