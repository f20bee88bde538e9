/*
 * Answers a request by the name of its code and wraps the outcome in the reply that the app
 * expects. `codesOf` builds the map of codes and rejects conflicting ones, and `answer` picks a
 * handler, checks the rights and runs it in a store transaction. `envelope` turns refusals and
 * ended sessions into replies, while other errors reach the caller.
 */
import { checkRights, isForEveryTrainer } from './access.ts';
import type { Area, Code, Handler, Upload } from './area.ts';
import { Context } from './context.ts';
import type { Service } from './context.ts';
import { refuse, Refusal, SessionEnded } from './refusal.ts';
import { fieldsOf, omit } from './values.ts';
import type { Fields } from './values.ts';

export type Verb = 'get' | 'set' | 'delete';

const ENDED = 'Login session has expired. Please log in again.';

export function codesOf(areas: readonly Area[]): ReadonlyMap<string, Code> {
  const codes = new Map<string, Code>();
  for (const [name, code] of areas.flatMap((area) => Object.entries(area.codes))) {
    // Without this, the later area would silently replace the earlier one.
    if (codes.has(name)) throw new Error(`Two areas answer "${name}"`);
    const { get, set } = code;
    if (
      (get?.wantsRight && isForEveryTrainer(code, false)) ||
      (set?.wantsRight && isForEveryTrainer(code, true))
    )
      throw new Error(`"${name}" is open to every trainer: give each mode its own rights`);
    codes.set(name, code);
  }
  return codes;
}

/** Returns the reply, or undefined if the code doesn't support this verb or takes no files. */
export function answer(
  service: Service,
  codes: ReadonlyMap<string, Code>,
  verb: Verb,
  name: string,
  body: Fields,
  uploads?: readonly Upload[],
): object | undefined {
  const code = codes.get(name);
  const handler = code && handlerOf(code, verb, uploads);
  if (!handler) return undefined;
  const context = Context.of(service, body['token']);
  // The app recognises an upload without a valid session by its HTTP status.
  if (uploads && !context.isSignedIn) throw new SessionEnded();
  // The exception above is thrown outside the envelope and so reaches the caller, while one thrown
  // in here becomes a reply.
  return envelope(name, code, () => {
    checkRights(code, context, verb !== 'get');
    const payload = service.store.transaction(() => handler(requestOf(verb, name, body), context));
    // A handler that returns `not_told` has it passed on within `success`. Only exactly `true`
    // gives a bare `true` as the result.
    if (verb === 'delete') {
      const { not_told } = fieldsOf(payload);
      const success = not_told ? { not_told } : true;
      return { message: 'success', result: payload === true ? true : { success } };
    }
    // Stands in only for `undefined`, so a handler can still answer with null.
    const done = verb === 'set' ? { success: true } : null;
    return { message: name, result: { [name]: payload === undefined ? done : payload } };
  });
}

function handlerOf(code: Code, verb: Verb, uploads?: readonly Upload[]): Handler | undefined {
  if (!uploads) return code[verb];
  const { upload } = code;
  if (!upload || verb !== 'set') return undefined;
  return (request, context) => {
    // One empty file refuses the whole upload. This runs within the envelope, so the user gets to
    // read the text.
    if (uploads.some(({ content }) => !content.length)) throw refuse('This file is empty.');
    return upload(uploads, request, context);
  };
}

function envelope(name: string, code: Code, work: () => object): object {
  try {
    return work();
  } catch (error) {
    if (error instanceof SessionEnded) return { message: name, error: ENDED, error_code: 403, result: {} };
    if (error instanceof Refusal) {
      // The text comes last, so `details` can't overwrite it.
      return {
        message: name,
        error: error.message,
        result: { [name]: { ...error.details, [code.errorField ?? 'error']: error.message } },
      };
    }
    throw error;
  }
}

/**
 * Flattens the body into one record without the token. Setting "client" with `{ id: '7', client: {
 * first: 'Ana' } }` gives `{ id: '7', first: 'Ana' }`, and the inner fields win over outer ones of
 * the same name.
 */
function requestOf(verb: Verb, name: string, body: Fields): Fields {
  const fields = omit(body, 'token');
  if (verb === 'get') return { ...fields, ...fieldsOf(fields['get_params']) };
  if (verb === 'delete') return fields;
  const { [name]: record, ...extra } = fields;
  return { ...extra, ...fieldsOf(record) };
}
