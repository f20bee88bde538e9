import { Capacitor } from '@capacitor/core';

/**
 * Copies a text to the clipboard, in the phone app and in browsers. Call it directly in the handler of a tap,
 * before any loading, as browsers refuse otherwise.
 */
export async function copyText(text: string): Promise<void> {
  if (!Capacitor.isNativePlatform()) return navigator.clipboard.writeText(text);
  const { Clipboard } = await import('@capacitor/clipboard');
  await Clipboard.write({ string: text });
}
