/** What had the focus when another window or a question took it, and gets it back as if it was entered anew. */
let left: Element | null = null;
let forgetting = 0;
addEventListener('blur', () => {
  clearTimeout(forgetting);
  left = document.activeElement;
});
addEventListener('focus', () => {
  forgetting = window.setTimeout(() => (left = null));
});

/** Gives the focus back to where the user was typing. */
export function typeOn(place: HTMLElement): void {
  left = place;
  place.focus({ preventScroll: true });
  left = null;
}

/**
 * Marks what stands in a field that has just been entered: who taps a number types another one, and beside the old one a price of 80
 * would become 9580. Who comes back to it goes on with what is half typed.
 */
export function markValue(field: HTMLInputElement): void {
  if (field === left) return;
  field.select();
  const { value } = field;
  const markAgain = () => {
    if (field.value === value && field.selectionStart === field.selectionEnd) field.select();
  };
  // On iPhones the end of the tap puts the cursor into the text.
  field.addEventListener('click', () => setTimeout(markAgain), { once: true });
}
