import type { Context } from './context.ts';
import type { FileToSend } from './files.ts';
import type { PdfPart } from './pdf-parts.ts';

/** The head of whatever a business hands out. */
export function senderOf({ business, service }: Context): PdfPart {
  const { business_name, address, city, state, zip, phone, photo } = business;
  return {
    sender: business_name,
    lines: [[address, city, state, zip].filter(Boolean).join(', '), phone],
    logo: service.files.at(photo),
  };
}

/**
 * A document of as many pages as it takes. It is written after the caller's transaction has ended: hand over all that
 * it says.
 */
export async function pdfFile(title: string, parts: readonly PdfPart[]): Promise<FileToSend> {
  // Large, and most services never write one.
  const { writePdf } = await import('./pdf-writer.ts');
  return { type: 'application/pdf', title: `${title}.pdf`, content: await writePdf(title, parts) };
}
