/** Makes text areas grow with their text in browsers without `field-sizing`, such as iPhones before iOS 26.2. */
export function growTexts(): void {
  const grow = ({ target }: Event) => {
    if (!(target instanceof HTMLTextAreaElement)) return;
    target.style.height = 'auto';
    target.style.height = `${target.scrollHeight}px`;
  };
  for (const name of ['animationstart', 'focusin', 'input']) document.addEventListener(name, grow);
}
