/** Opens a `select` when the user taps its label or the icon beside it. By default, browsers only focus it. */
export function openChoices(): void {
  document.addEventListener('click', ({ target, defaultPrevented }) => {
    if (defaultPrevented || !(target instanceof Element) || target.closest('input, select')) return;
    const sign = target.closest('ion-icon[name="chevron-expand"]');
    const list = sign ? sign.parentElement?.querySelector('select') : target.closest('label')?.control;
    if (!(list instanceof HTMLSelectElement) || list.matches(':disabled')) return;
    list.focus();
    // Browsers without `showPicker` open the list when it gets the focus.
    list.showPicker?.();
  });
}
