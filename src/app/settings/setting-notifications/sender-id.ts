/** Phones accept up to 15 digits or 11 letters. */
export function isSenderIdValid(senderId: string | null | undefined): boolean {
  const text = senderId ?? '';
  return text.length <= (Number.isNaN(Number(text)) ? 11 : 15);
}

export const SENDER_ID_TOO_LONG = 'Sender ID has maximum of either 11 characters or 15 digits';
