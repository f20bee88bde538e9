import { DestroyRef, type Signal, inject, signal } from '@angular/core';

/**
 * Whether the phone is dark, which can change at any time: for what reads the colours only once, as it is drawn. To be called in a
 * component's constructor.
 */
export function trackDarkMode(): Signal<boolean> {
  const dark = matchMedia('(prefers-color-scheme: dark)');
  const isDark = signal(dark.matches);
  const follow = () => isDark.set(dark.matches);
  dark.addEventListener('change', follow);
  inject(DestroyRef).onDestroy(() => dark.removeEventListener('change', follow));
  return isDark.asReadonly();
}
