import type { Hono } from 'hono';
import type { Context, Service } from './context.ts';
import type { FileToSend } from './files.ts';
import type { Fields } from './values.ts';

/** Answers with the payload. Nothing returned by a write means `{success: true}`. */
export interface Handler {
  (request: Fields, context: Context): unknown;
  /** Set by `byMode`: some of its modes go by the code's own right, which must then be one. */
  readonly wantsRight?: boolean;
  /** Set by `byMode`: what it can do, and the field that names it. */
  readonly modes?: { readonly field: string; readonly names: readonly string[] };
}

export interface Upload {
  readonly title: string;
  readonly content: Uint8Array;
}

/** Staff need one of these rights; with `[]` every trainer may. The owner has them all. */
type Needed = string | readonly string[];

/** What the business can hide from its clients, by the switch of their area. */
interface Hideable {
  readonly hiddenBy?: `hide_${string}`;
}

interface Business extends Hideable {
  /** The business alone (owner and staff, when nothing is said), or its clients too. */
  readonly who?: 'business' | 'both';
  /** What both may read is the business's to change, unless this says otherwise. */
  readonly writers?: 'business' | 'both';
}

export type ForBusiness = Business &
  ({ readonly needs: Needed } | { readonly reads: Needed; readonly writes: Needed });

/** Who may ask. Every request says so: nothing is open because a line was forgotten. */
export type Rights =
  /** Signed in or not. */
  { readonly who: 'anybody' } | ({ readonly who: 'client' } & Hideable) | ForBusiness;

export interface Handlers {
  readonly get?: Handler;
  readonly set?: Handler;
  /** `request.delete_id` names the record. */
  readonly delete?: Handler;
  readonly upload?: (uploads: readonly Upload[], request: Fields, context: Context) => unknown;
}

export type Code = Rights &
  Handlers & {
    /** The payload's field that holds a refusal's text, where the app looks for another than `error`. */
    readonly errorField?: 'errors' | 'error_message';
  };

/**
 * A GET below "/pts/": answers with a file to show or to keep. One that takes its time, such as a PDF, is finished after
 * the transaction: read all records before.
 */
export type Download = Rights & {
  readonly file: (request: Fields, context: Context) => FileToSend | Promise<FileToSend>;
};

export interface Area {
  readonly codes: Readonly<Record<string, Code>>;
  /** By path; a token is looked for in `t` and `hapi_token`. */
  readonly downloads?: Readonly<Record<string, Download>>;
  /** What a business's records do by themselves as a day begins. It may find several days gone by, or none. */
  readonly daily?: (context: Context) => void;
  /** What falls due at some time of the day. It was looked for until `since`, and is once a minute. */
  readonly runScheduled?: (context: Context, since: Date) => void;
  /** Pages for people, beside the data. */
  readonly routes?: (app: Hono, service: Service) => void;
}
