import type { ServerRecord } from '@core/data/reply';
import { SharedDocumentModel } from '@core/people/client-document.model';

/** A file after a save, as the service has it now: sharing moves it, and another window may have changed the rest. */
export function storedFile(file: SharedDocumentModel, saved: ServerRecord): SharedDocumentModel {
  const { public_filename, is_shared, original_file } = { ...file, ...saved };
  return new SharedDocumentModel({ ...file, public_filename, is_shared, original_file });
}
