/** What had the focus when another window took it. The browser gives it back as if it was entered anew. */
let left: Element | null = null;
let forgetting = 0;
addEventListener('blur', () => {
  clearTimeout(forgetting);
  left = document.activeElement;
});
addEventListener('focus', () => {
  forgetting = window.setTimeout(() => (left = null));
});

/**
 * Marks what stands in a field that has just been entered: who taps a number types another one, and beside the old one a price of 80
 * would become 9580. Who comes back from another window goes on with what is half typed.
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
