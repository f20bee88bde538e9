import type { FileToSend } from './files.ts';
import type { PdfPart } from './pdf-parts.ts';

/**
 * A document of as many pages as it takes. It is written after the caller's transaction has ended: hand over all that
 * it says.
 */
export async function pdfFile(title: string, parts: readonly PdfPart[]): Promise<FileToSend> {
  // Large, and most services never write one.
  const { writePdf } = await import('./pdf-writer.ts');
  return { type: 'application/pdf', title: `${title}.pdf`, content: await writePdf(title, parts) };
}
