/*
 * Keeps files for the business, its clients and their forms: the content goes to the service's
 * file store, and a record holds its address, name and sharing. Uploads go through addDocument,
 * which checks them before it stores either part. The change and delete handlers first get the
 * record from documentFor, which checks the place, the right and the client, so `save` and
 * `remove` don't check these again. Lists turn records into rows, in which the one stored sharing
 * flag becomes two.
 */
import { DocumentConstants } from '../../src/app/core/constants/document.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { pictureIn } from '../../src/app/core/records/pictures.ts';
import { acceptedType, openableName, splitName } from '../../src/app/forms/documents/file-name.ts';
import { requestedClient, clientFor } from '../core/access.ts';
import type { Area, Handlers, Upload } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayText, timeOf } from '../core/dates.ts';
import type { Records } from '../core/kind.ts';
import { latestFirst } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { countOf, flag, pick, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { clientArea } from '../settings/client-area-record.ts';

/** Where a file belongs: to the business, to a client, or to a client's form. */
export type Place = 'business' | 'client' | 'form';

export interface StoredDocument {
  readonly place: Place;
  /** Null for files of the business. */
  readonly client_id: string | null;
  /**
   * `save` reads the file's type from this name, so a new name has to keep a fitting extension.
   */
  readonly public_filename: string;
  /** Address of the file. */
  readonly original_file: string;
  readonly filesize: number;
  readonly is_shared: 0 | 1;
  readonly rotate: number;
  readonly date: string;
}

/** In pixels. Phones take photos of up to 108 million. Even a small file can hold a picture too large to display. */
const LARGEST_PHOTO = 128_000_000;

const { CLIENTS_PERMISSION: CLIENTS, SETTINGS_PERMISSION: SETTINGS } = TrainerConstants;

const documents: Records<StoredDocument> = (context) => context.collection('document');

/** Stores a file at an address that can't be guessed. Its extension sets its type, and no accepted type can run. */
export function addDocument(
  context: Context,
  { title, content }: Upload,
  values: Pick<StoredDocument, 'place' | 'client_id'> & Partial<StoredDocument>,
): void {
  const public_filename = text(title);
  const type = acceptedType(public_filename);
  if (!type) throw refuse('The file format is not accepted. Please try again');
  if (content.length > DocumentConstants.SIZE_LIMIT) throw refuse('File size limit is 30Mb.');
  // Content in which no picture is found counts as 0 pixels. A photo of 12,000 × 9,000 =
  // 108,000,000 passes and one of 16,000 × 9,000 = 144,000,000 doesn't, however few bytes it
  // takes.
  if ((pictureIn(content)?.pixels ?? 0) > LARGEST_PHOTO)
    throw refuse('This picture is too large to be shown.');
  const { extension } = splitName(public_filename);
  // The caller's values come last, so they can override the defaults, such as is_shared.
  documents(context).add({
    public_filename,
    original_file: context.service.files.add(content, type, public_filename, extension.toLowerCase()),
    filesize: content.length,
    is_shared: 0,
    rotate: 0,
    date: timeOf(context.now),
    ...values,
  });
}

/**
 * Splits the sharing flag by place: a shared file of the business gives is_shared 0 and
 * shared_globally 1, and a shared file of a client the reverse.
 */
const toRow = (file: Stored<StoredDocument>) => ({
  ...pick(file, 'id', 'public_filename', 'original_file', 'filesize', 'rotate'),
  extension: splitName(file.public_filename).extension,
  is_shared: file.place === 'business' ? 0 : file.is_shared,
  shared_globally: file.place === 'business' ? file.is_shared : 0,
  web_date: dayText(file.date),
});

/** Oldest first. */
const listFiles = (
  context: Context,
  place: Place,
  client: string | null,
  where: (file: StoredDocument) => boolean = () => true,
): object[] =>
  latestFirst(
    documents(context).where((file) => file.place === place && file.client_id === client && where(file)),
  )
    .reverse()
    .map(toRow);

/** Returns the file if the user can change it. */
function documentFor(context: Context, id: unknown, places: readonly Place[]): Stored<StoredDocument> {
  const file = documents(context).find(text(id));
  // A file in another place gets the same reply as a missing one, so a code can't change files
  // that it doesn't cover.
  if (!file || !places.includes(file.place)) throw refuse('This file no longer exists.');
  // The right follows from the file, not from the code in the request, as shared_documents takes
  // files of all three places.
  context.requireRight(file.client_id ? CLIENTS : SETTINGS);
  // Called for its refusal, not its result: the right to clients doesn't extend to a client who
  // isn't assigned to a trainer with limited access.
  if (file.client_id) clientFor(context, file.client_id);
  return file;
}

/** Saves only the field named in `changed`, if any, as another window may have changed the others. */
function save(context: Context, file: Stored<StoredDocument>, request: Fields): object {
  const changed = text(request['changed']);
  // Falls back to the stored value if the field is missing or isn't the one that changed. With
  // `changed` set to 'is_shared', a public_filename in the request is ignored.
  const sent = (name: 'public_filename' | 'is_shared') =>
    !changed || changed === name ? (request[name] ?? file[name]) : file[name];
  const name = text(sent('public_filename'));
  if (!name) throw refuse('Enter a file name');
  // Attachments of a form stay unshared, whatever the request says.
  const isShared = file.place === 'form' ? 0 : flag(sent('is_shared'));
  // The type comes from the current name, so renaming a .txt file to notes.html gives
  // notes.html.txt.
  const { public_filename, is_shared, original_file } = documents(context).change(file.id, {
    public_filename: openableName(name, acceptedType(file.public_filename) ?? ''),
    is_shared: isShared,
    // Move the file when it's unshared, as clients may have saved its address.
    ...(file.is_shared && !isShared && { original_file: context.service.files.move(file.original_file) }),
    ...(Boolean(request['rotate']) && { rotate: countOf(request['rotate']) }),
  });
  const { disabled, hide_shared } = clientArea(context);
  // True when sharing is switched on, not when a shared file is saved again. This needs `file` to
  // hold the values from before the change.
  const isUnseen = isShared && !file.is_shared && (disabled || hide_shared);
  return {
    success: true,
    public_filename,
    is_shared,
    original_file,
    ...(isUnseen && { not_told: "Your client area doesn't show shared items at the moment." }),
  };
}

/** Handlers to change and delete files in these places. */
const writesIn = (...places: readonly Place[]): Required<Pick<Handlers, 'set' | 'delete'>> => ({
  // documentFor runs before `save` does, so a request that it refuses changes nothing.
  set: (request, context) => save(context, documentFor(context, request['file_id'], places), request),
  delete: (request, context) => remove(context, documentFor(context, request['delete_id'], places)),
});

function remove(context: Context, file: Stored<StoredDocument>): void {
  documents(context).remove(file.id);
  context.service.files.remove(file.original_file);
}

/** Also deletes the files themselves, as their addresses may be known. */
export function removeDocuments(context: Context, client: string): void {
  // Matches by client alone, so attachments of the client's form go too. Files of the business
  // have null here and stay.
  for (const file of documents(context).where(({ client_id }) => client_id === client)) remove(context, file);
}

function addFiles(
  context: Context,
  uploads: readonly Upload[],
  place: Place,
  client_id: string | null,
): void {
  // Without this, a request that arrived without its file would pass for a success.
  if (!uploads.length) throw refuse("We didn't receive a file. Please try again.");
  for (const upload of uploads) addDocument(context, upload, { place, client_id });
}

const ofOneClient = (place: Place): Required<Pick<Handlers, 'get' | 'upload'>> => ({
  get: (request, context) => listFiles(context, place, requestedClient(context, request).id),
  // The client is settled once for the whole request, so files sent together go to the same one.
  upload: (uploads, request, context) =>
    addFiles(context, uploads, place, requestedClient(context, request).id),
});

/**
 * Attachments of forms can be listed and added under their own code, but are changed and deleted
 * through shared_documents, whose handlers cover all three places.
 */
export const documentCodes: Area = {
  codes: {
    shared_documents: {
      reads: SETTINGS,
      writes: [SETTINGS, CLIENTS],
      get: (_request, context) => listFiles(context, 'business', null),
      upload: (uploads, _request, context) => {
        // Either right opens writing here, as changes to clients' files need just the one to
        // clients. Adding a file of the business must therefore ask for the settings right itself.
        context.requireRight(SETTINGS);
        addFiles(context, uploads, 'business', null);
      },
      ...writesIn('business', 'client', 'form'),
    },
    client_files: { needs: CLIENTS, ...ofOneClient('client'), ...writesIn('client') },
    waivers_questionnaires_files: { needs: CLIENTS, ...ofOneClient('form') },
    client_shared_files: {
      who: 'client',
      hiddenBy: 'hide_shared',
      // Goes by the asker's own client id and ignores the request, so a client can't ask for
      // another's files. Attachments of forms are in neither list.
      get: (_request, context) => {
        const isShared = ({ is_shared }: StoredDocument) => is_shared === 1;
        return {
          shared_globally: listFiles(context, 'business', null, isShared),
          shared_individually: listFiles(context, 'client', context.clientId, isShared),
        };
      },
    },
  },
};
