import type { FileToSend } from './files.ts';

/** One of the service's own files, as `Files.at` finds it. What is missing or can't be drawn is left out. */
export type PdfPicture = Pick<FileToSend, 'type' | 'content'> | undefined;

export interface PdfColumn {
  readonly title?: string;
  /** How wide it is beside the others, which are 1. */
  readonly share?: number;
  /** Amounts and counts stand at the right. */
  readonly isNumber?: boolean;
}

/** A part of a document. Texts are shown as they were typed; only `markup` is read for its looks. */
export type PdfPart =
  /** Who the document is from. */
  | { readonly sender: string; readonly lines: readonly string[]; readonly logo?: PdfPicture }
  | { readonly title: string; readonly value?: string }
  | { readonly heading: string }
  | { readonly text: string }
  /** As the app's editor writes it. Pictures within it are left out. */
  | { readonly markup: string }
  /** Labels with what they stand for; a row without a value is left out. */
  | { readonly facts: PdfRows }
  /** Its heads stand on every page that it goes over. Without any it sets things side by side. */
  | { readonly columns: readonly PdfColumn[]; readonly rows: readonly (readonly PdfCell[])[] }
  /** Sums under a table. The last one is what it comes to. */
  | { readonly totals: PdfRows }
  | { readonly picture: PdfPicture; readonly width: number };

/** A whole document, before it is written. */
export interface Paper {
  /** Its file's name, without the ending. */
  readonly title: string;
  readonly parts: readonly PdfPart[];
}

export type PdfRows = readonly (readonly [label: string, value: string])[];
export type PdfCell = string | readonly PdfPart[];
