import { DestroyRef, type Signal, inject, signal } from '@angular/core';

/**
 * Whether the phone is in dark mode, as a signal. For code that reads colours only when it draws, such as charts. Call
 * this in a component's constructor.
 */
export function trackDarkMode(): Signal<boolean> {
  const dark = matchMedia('(prefers-color-scheme: dark)');
  const isDark = signal(dark.matches);
  const follow = () => isDark.set(dark.matches);
  dark.addEventListener('change', follow);
  inject(DestroyRef).onDestroy(() => dark.removeEventListener('change', follow));
  return isDark.asReadonly();
}
