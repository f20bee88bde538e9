/** Gives long texts room where the browser doesn't know `field-sizing`, as on iPhones before iOS 26.2. */
export function growTexts(): void {
  const grow = ({ target }: Event) => {
    if (!(target instanceof HTMLTextAreaElement)) return;
    target.style.height = 'auto';
    target.style.height = `${target.scrollHeight}px`;
  };
  for (const name of ['animationstart', 'focusin', 'input']) document.addEventListener(name, grow);
}
