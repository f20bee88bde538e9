/**
 * Marks what stands in a field that has just been entered: who taps a number types another one, and beside the old one a price of 80
 * would become 9580.
 */
export function markValue(field: HTMLInputElement): void {
  field.select();
  const { value } = field;
  const markAgain = () => {
    if (field.value === value && field.selectionStart === field.selectionEnd) field.select();
  };
  // On iPhones the end of the tap puts the cursor into the text.
  field.addEventListener('click', () => setTimeout(markAgain), { once: true });
}
