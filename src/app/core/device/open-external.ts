import { openExternalAddress } from '@core/records/open-external-address';

/** Hands a web address, a mail address or a phone number to the phone. Any other address opens nothing. */
export function openExternal(address: string | null | undefined): void {
  const opened = openExternalAddress(address);
  if (!opened) return;
  if (/^https?:/.test(opened)) window.open(opened, '_blank', 'noopener');
  else window.open(opened, '_self');
}
