/*
 * Defines two lists of shared documents, one in a client slice and one in a session slice.
 */
import type { SharedDocumentModel } from '@core/people/client-document.model';
import { ListState, clientSlice, sessionSlice } from '@core/state/slice';

export const clientFiles = clientSlice(() => new ListState<SharedDocumentModel>());
export const sharedDocuments = sessionSlice(() => new ListState<SharedDocumentModel>());
