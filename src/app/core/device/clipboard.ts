/** Puts a text where the user can paste it from, on the phone and in a browser alike. */
export async function copyText(text: string): Promise<void> {
  const { Clipboard } = await import('@capacitor/clipboard');
  await Clipboard.write({ string: text });
}
