/**
 * Leaves the active field, as number fields only update their value then. Tapping the page's back arrow does
 * this, but the phone's back button doesn't.
 */
export function leaveField(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}
