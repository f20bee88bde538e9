/** Numbers count once their field is left, which a tap on the page's own arrow does, and the phone's way back doesn't. */
export function leaveField(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}
