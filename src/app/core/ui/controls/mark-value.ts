/**
 * The field that had the focus when the user went to another window or dialog. On return, the browser fires `focus` as
 * if the user had just entered the field.
 */
let leftField: Element | null = null;
let timer = 0;
addEventListener('blur', () => {
  clearTimeout(timer);
  leftField = document.activeElement;
});
addEventListener('focus', () => {
  timer = window.setTimeout(() => (leftField = null));
});

/** Returns the focus to a field in which the user was typing, without selecting its text. */
export function refocusField(field: HTMLElement): void {
  leftField = field;
  field.focus({ preventScroll: true });
  leftField = null;
}

/**
 * Selects the text of a field that the user has just entered, so that typing replaces it. Otherwise a price of 80 could
 * become 9580. The text isn't selected if the user returns to a half-typed number.
 */
export function selectFieldValue(field: HTMLInputElement): void {
  if (field === leftField) return;
  field.select();
  const { value } = field;
  const selectAgain = () => {
    if (field.value === value && field.selectionStart === field.selectionEnd) field.select();
  };
  let isEntering = true;
  const listening = new AbortController();
  const onClick = ({ pointerType }: MouseEvent & { readonly pointerType?: string }) => {
    // On iPhones, the end of the tap removes the selection. Another tap would place the cursor between the digits, and
    // 120 become 112.520. Only a mouse can place it exactly.
    if (isEntering || pointerType !== 'mouse') setTimeout(selectAgain);
    isEntering = false;
  };
  field.addEventListener('click', onClick, { signal: listening.signal });
  field.addEventListener('blur', () => listening.abort(), { once: true });
}
