import type { Files, FileToSend } from './files.ts';
import type { Paper, PdfPart } from './pdf-parts.ts';
import { refuse } from './refusal.ts';

/** Far beyond what anybody prints. Nobody else is answered while a document is written. */
const MOST_SIGNS = 200_000;
/** A line takes its time however short it is. */
const FOR_EACH = 20;

/** Pictures, also those within a text, hardly count. */
function signsIn(value: unknown): number {
  if (typeof value === 'string')
    return value.replace(/data:[^"']*/g, '').length + value.split('\n').length * FOR_EACH;
  if (!value || typeof value !== 'object' || ArrayBuffer.isView(value)) return 0;
  return Object.values(value).reduce((sum: number, part) => sum + signsIn(part), 0);
}

/**
 * A document of as many pages as it takes. It is written after the caller's transaction has ended: hand over all that
 * it says.
 */
export async function pdfFile(title: string, parts: readonly PdfPart[]): Promise<FileToSend> {
  if (signsIn(parts) > MOST_SIGNS) throw refuse('This is too long for a PDF.');
  // Large, and most services never write one.
  const { writePdf } = await import('./pdf-writer.ts');
  return { type: 'application/pdf', title: `${title}.pdf`, content: await writePdf(title, parts) };
}

export const paperFile = ({ title, parts }: Paper): Promise<FileToSend> => pdfFile(title, parts);

/** A document as it can be stored, to be written when somebody opens it. Its pictures stay where they are. */
export const keepPaper = (paper: Paper): string =>
  JSON.stringify(paper, (name, value: unknown) => (name === 'content' ? undefined : value));

export const keptPaper = (files: Files, kept: string): Paper =>
  JSON.parse(kept, (name, value: unknown) =>
    (name === 'logo' || name === 'picture') && value
      ? files.find(String((value as { name?: unknown }).name))
      : value,
  ) as Paper;
