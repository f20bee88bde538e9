import { isUrlValid } from './texts';

/** Italy, San Marino, Ivory Coast, Benin and Congo: their numbers begin with 0 from abroad too. */
const KEEPS_ZERO = '39|378|225|229|242';
const DOMESTIC_ZERO = new RegExp(`^(\\s*\\+(?!\\s*(?:${KEEPS_ZERO})).*?\\()0`);

const OPENED = ['http:', 'https:', 'ftp:', 'mailto:'];

/**
 * The address as it may be handed to the phone, or null. Phone numbers lose their blanks and brackets; one that holds
 * more than digits after that could be a code that changes the phone's settings.
 */
export function openExternalAddress(address: string | null | undefined): string | null {
  const typed = (address ?? '').trim();
  const text = !typed.includes('://') && isUrlValid(typed.toLowerCase()) ? `http://${typed}` : typed;
  if (/^tel:/i.test(text)) {
    // From abroad the 0 in brackets is left out: "+44 (0)20" and "+61 (02)".
    const called = text.slice(4).replace(DOMESTIC_ZERO, '$1');
    const number = called.replace(/[\s()./-]/g, '');
    return /^\+?\d+$/.test(number) ? `tel:${number}` : null;
  }
  if (!URL.canParse(text)) return null;
  const url = new URL(text);
  return OPENED.includes(url.protocol) ? url.href : null;
}
