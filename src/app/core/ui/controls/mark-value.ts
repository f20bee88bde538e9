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
  const markAgain = () => {
    if (field.value === value && field.selectionStart === field.selectionEnd) field.select();
  };
  // On iPhones, the end of the tap removes the selection again.
  field.addEventListener('click', () => setTimeout(markAgain), { once: true });
}
