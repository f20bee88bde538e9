import type { Hono } from 'hono';
import type { Context, Service } from './context.ts';
import type { FileToSend } from './files.ts';
import type { Fields } from './values.ts';

/** Returns the payload. A write that returns undefined answers `{success: true}`. */
export interface Handler {
  (request: Fields, context: Context): unknown;
  /** Set by `byMode` if some modes have no rights of their own. The code must then require a right. */
  readonly wantsRight?: boolean;
  /** Set by `byMode`: the names of the modes, and the field that selects one. */
  readonly modes?: { readonly field: string; readonly names: readonly string[] };
}

export interface Upload {
  readonly title: string;
  readonly content: Uint8Array;
}

/** Staff need one of these rights. With `[]`, every trainer has access. The owner has all rights. */
type Needed = string | readonly string[];

/** The client area setting with which the business hides this from its clients. */
interface Hideable {
  readonly hiddenBy?: `hide_${string}`;
}

interface Business extends Hideable {
  /** The business alone (owner and staff, the default), or its clients too. */
  readonly who?: 'business' | 'both';
  /** Who can change what both can read. By default, only the business can. */
  readonly writers?: 'business' | 'both';
}

export type ForBusiness = Business &
  ({ readonly needs: Needed } | { readonly reads: Needed; readonly writes: Needed });

/** Who can make a request. There is no default, so that no request is open by mistake. */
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
    /** The payload's field for the text of a refusal, if the app doesn't expect it in `error`. */
    readonly errorField?: 'errors' | 'error_message';
  };

/**
 * Answers a GET request below "/pts/" with a file. Slow ones, such as PDFs, finish after the transaction, so read all
 * records first.
 */
export type Download = Rights & {
  readonly file: (request: Fields, context: Context) => FileToSend | Promise<FileToSend>;
};

export interface Area {
  readonly codes: Readonly<Record<string, Code>>;
  /** By path. The token is expected in `t` or `hapi_token`. */
  readonly downloads?: Readonly<Record<string, Download>>;
  /** Runs when a day begins. Since the last run, several days may have passed, or none. */
  readonly daily?: (context: Context) => void;
  /**
   * Runs once a minute, for everything that is due at a certain time. `since` is the time of the last run, or now for the
   * first.
   */
  readonly runScheduled?: (context: Context, since: Date) => void;
  /** Web pages outside the app. */
  readonly routes?: (app: Hono, service: Service) => void;
}
