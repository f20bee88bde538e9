/** Brings the first marked field of a long form back into sight, once it is marked. */
export function showFirstFault(form: HTMLElement): void {
  requestAnimationFrame(() =>
    form.querySelector('.wrong')?.scrollIntoView({ block: 'center', behavior: 'smooth' }),
  );
}
