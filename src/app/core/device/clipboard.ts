import { Capacitor } from '@capacitor/core';

/**
 * Puts a text where the user can paste it from, on the phone and in a browser alike. Browsers allow it only inside the tap:
 * load nothing before it.
 */
export async function copyText(text: string): Promise<void> {
  if (!Capacitor.isNativePlatform()) return navigator.clipboard.writeText(text);
  const { Clipboard } = await import('@capacitor/clipboard');
  await Clipboard.write({ string: text });
}
