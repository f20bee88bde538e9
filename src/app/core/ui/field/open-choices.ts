/**
 * A tap on the label of a list to choose from, or on the sign beside it, opens the list, as one on the choice does. By itself
 * a browser only moves the focus there.
 */
export function openChoices(): void {
  document.addEventListener('click', ({ target, defaultPrevented }) => {
    if (defaultPrevented || !(target instanceof Element) || target.closest('select')) return;
    const sign = target.closest('ion-icon[name="chevron-expand"]');
    const list = sign ? sign.parentElement?.querySelector('select') : target.closest('label')?.control;
    if (!(list instanceof HTMLSelectElement) || list.matches(':disabled')) return;
    list.focus();
    // Where it is missing, the focus opens the list.
    list.showPicker?.();
  });
}
