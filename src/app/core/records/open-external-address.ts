import { isUrlValid } from './texts';

/** Italy, San Marino, Ivory Coast, Benin and Congo keep the leading 0 in calls from abroad. */
const KEEPS_ZERO = '39|378|225|229|242';
const DOMESTIC_ZERO = new RegExp(`^(\\s*\\+(?!\\s*(?:${KEEPS_ZERO})).*?\\()0`);

const OPENED = ['http:', 'https:', 'ftp:', 'mailto:'];

/**
 * Returns an address that is safe to open outside the app, or null. Phone numbers must consist of digits
 * only, as other codes can change the phone's settings.
 */
export function openExternalAddress(address: string | null | undefined): string | null {
  const typed = (address ?? '').trim();
  const text = !typed.includes('://') && isUrlValid(typed.toLowerCase()) ? `http://${typed}` : typed;
  if (/^tel:/i.test(text)) {
    // Calls from abroad leave out the 0 in "+44 (0)20" or "+61 (02)".
    const called = text.slice(4).replace(DOMESTIC_ZERO, '$1');
    const number = called.replace(/[\s()./-]/g, '');
    return /^\+?\d+$/.test(number) ? `tel:${number}` : null;
  }
  if (!URL.canParse(text)) return null;
  const url = new URL(text);
  return OPENED.includes(url.protocol) ? url.href : null;
}
