import type { FileToSend } from './files.ts';

/** A picture as `Files.at` returns it. Missing and damaged pictures are left out. */
export type PdfPicture = Pick<FileToSend, 'type' | 'content'> | undefined;

export interface PdfColumn {
  readonly title?: string;
  /** The width relative to the other columns. Defaults to 1. */
  readonly share?: number;
  /** Aligns amounts and counts on the right. */
  readonly isNumber?: boolean;
}

/** A part of a document. Texts are shown as typed; only `markup` can have formatting. */
export type PdfPart =
  /** The letterhead. */
  | { readonly sender: string; readonly lines: readonly string[]; readonly logo?: PdfPicture }
  | { readonly title: string; readonly value?: string }
  | { readonly heading: string }
  | { readonly text: string }
  /** Formatted text from the app's editor. Pictures in it are left out. */
  | { readonly markup: string }
  /** Labels with their values. Rows without a value are left out. */
  | { readonly facts: PdfRows }
  /** A table, whose column titles repeat on every page. Without titles, it sets parts side by side. */
  | { readonly columns: readonly PdfColumn[]; readonly rows: readonly (readonly PdfCell[])[] }
  /** Sums below a table. The last one is the total. */
  | { readonly totals: PdfRows }
  | { readonly picture: PdfPicture; readonly width: number };

/** A document that hasn't been written as a PDF yet. */
export interface PdfDocument {
  /** The file name without ".pdf". */
  readonly title: string;
  readonly parts: readonly PdfPart[];
}

export type PdfRows = readonly (readonly [label: string, value: string])[];
export type PdfCell = string | readonly PdfPart[];
