/**
 * Templates pass titles to components as attributes. Browsers would also show them as a tooltip, wherever the
 * mouse rests inside a form or modal.
 */
export function hideTitleTooltips(): void {
  document.addEventListener('mouseover', (event) => {
    for (const element of event.composedPath())
      if (element instanceof Element && element.localName.startsWith('app-'))
        element.removeAttribute('title');
  });
}
