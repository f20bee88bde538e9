import type { Hono } from 'hono';
import type { Context, Service } from './context.ts';
import type { StoredFile } from './files.ts';
import type { Fields } from './values.ts';

/** Answers with the payload. Nothing returned by a write means `{success: true}`. */
export type Handler = (request: Fields, context: Context) => unknown;

export interface Upload {
  readonly title: string;
  readonly content: Uint8Array;
}

export interface Code {
  readonly get?: Handler;
  readonly set?: Handler;
  /** `request.delete_id` names the record. */
  readonly delete?: Handler;
  readonly upload?: (uploads: readonly Upload[], request: Fields, context: Context) => unknown;
  /**
   * Who may ask: the business (owner and staff, when nothing is said), its clients, both, or anybody, signed in
   * or not.
   */
  readonly who?: 'business' | 'client' | 'both' | 'anybody';
  /** Who may write: the same people, but of "both" the business alone, when nothing is said. */
  readonly writers?: 'business' | 'client' | 'both';
  /** A staff member needs one of these rights; the owner has them all. */
  readonly needs?: string | readonly string[];
  /** The same for writes alone. */
  readonly writes?: string | readonly string[];
  /** The payload's field that holds a refusal's text, where the app looks for another than `error`. */
  readonly refusedAs?: 'errors' | 'error_message';
}

/** A GET below "/pts/": answers with a file to show or to keep. */
export type Download = (request: Fields, context: Context) => Omit<StoredFile, 'name'>;

export interface Area {
  readonly codes: Readonly<Record<string, Code>>;
  /** By path; a token is looked for in `t` and `hapi_token`. */
  readonly downloads?: Readonly<Record<string, Download>>;
  /** Pages for people, beside the data. */
  readonly routes?: (app: Hono, service: Service) => void;
}
