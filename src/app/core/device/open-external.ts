import { openExternalAddress } from '@core/records/open-external-address';

/** Opens a web address, email address or phone number outside the app. Ignores all others. */
export function openExternal(address: string | null | undefined): void {
  const opened = openExternalAddress(address);
  if (!opened) return;
  if (/^https?:/.test(opened)) window.open(opened, '_blank', 'noopener');
  else window.open(opened, '_self');
}
