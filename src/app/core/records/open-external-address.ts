import { isUrlValid } from './texts';

const OPENED = ['http:', 'https:', 'ftp:', 'mailto:'];

/**
 * The address as it may be handed to the phone, or null. Phone numbers lose their blanks and brackets; one that holds
 * more than digits after that could be a code that changes the phone's settings.
 */
export function openExternalAddress(address: string | null | undefined): string | null {
  const typed = (address ?? '').trim();
  const text = !typed.includes('://') && isUrlValid(typed.toLowerCase()) ? `http://${typed}` : typed;
  if (/^tel:/i.test(text)) {
    // From abroad the 0 in brackets is left out.
    const called = text.slice(4).replace(/^(\s*\+.*?)\(0\)/, '$1');
    const number = called.replace(/[\s()./-]/g, '');
    return /^\+?\d+$/.test(number) ? `tel:${number}` : null;
  }
  if (!URL.canParse(text)) return null;
  const url = new URL(text);
  return OPENED.includes(url.protocol) ? url.href : null;
}
