import type { Files, FileToSend } from './files.ts';
import type { PdfDocument, PdfPart } from './pdf-parts.ts';
import { refuse } from './refusal.ts';

/** Far more than anyone prints. The service can't answer other requests while it writes a document. */
const MAX_LENGTH = 200_000;
/** The length that each line counts for, as short lines take time too. */
const LINE_LENGTH = 20;

/** Pictures hardly take time, even those within a text. */
function lengthOf(value: unknown): number {
  if (typeof value === 'string')
    return value.replace(/data:[^"']*/g, '').length + value.split('\n').length * LINE_LENGTH;
  if (!value || typeof value !== 'object' || ArrayBuffer.isView(value)) return 0;
  return Object.values(value).reduce((sum: number, part) => sum + lengthOf(part), 0);
}

/** Writes a document of any length. This finishes after the caller's transaction, so `parts` must contain all data. */
export async function pdfFile(title: string, parts: readonly PdfPart[]): Promise<FileToSend> {
  if (lengthOf(parts) > MAX_LENGTH) throw refuse('This is too long for a PDF.');
  // Loaded only when needed, as it is large.
  const { writePdf } = await import('./pdf-writer.ts');
  return { type: 'application/pdf', title: `${title}.pdf`, content: await writePdf(title, parts) };
}

export const documentFile = ({ title, parts }: PdfDocument): Promise<FileToSend> => pdfFile(title, parts);

/**
 * Turns a document into text that can be stored, to be written as a PDF when it is opened. Pictures are stored by name.
 */
export const serializeDocument = (paper: PdfDocument): string =>
  JSON.stringify(paper, (name, value: unknown) => (name === 'content' ? undefined : value));

export const parseDocument = (files: Files, kept: string): PdfDocument =>
  JSON.parse(kept, (name, value: unknown) =>
    (name === 'logo' || name === 'picture') && value
      ? files.find(String((value as { name?: unknown }).name))
      : value,
  ) as PdfDocument;
