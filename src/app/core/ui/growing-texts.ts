/** Makes text areas grow with their text in browsers without `field-sizing`, such as iPhones before iOS 26.2. */
export function growTexts(): void {
  const grow = ({ target }: Event) => {
    if (!(target instanceof HTMLTextAreaElement)) return;
    // Otherwise the page would be shorter while the text is measured, and scroll away from a long one.
    const field = target.closest<HTMLElement>('app-field');
    field?.style.setProperty('min-height', `${field.offsetHeight}px`);
    target.style.height = 'auto';
    target.style.height = `${target.scrollHeight}px`;
    field?.style.removeProperty('min-height');
  };
  for (const name of ['animationstart', 'focusin', 'input']) document.addEventListener(name, grow);
}
