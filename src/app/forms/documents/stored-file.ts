import type { ServerRecord } from '@core/data/reply';
import { SharedDocumentModel } from '@core/people/client-document.model';

/** Returns the saved file. Its address changes with sharing, and another window may have changed the other fields. */
export function storedFile(file: SharedDocumentModel, saved: ServerRecord): SharedDocumentModel {
  const { public_filename, is_shared, original_file } = { ...file, ...saved };
  return new SharedDocumentModel({ ...file, public_filename, is_shared, original_file });
}
