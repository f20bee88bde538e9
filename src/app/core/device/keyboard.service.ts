import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';

/** The on-screen keyboard in the phone app. Browsers manage theirs themselves. */
@Injectable({ providedIn: 'root' })
export class KeyboardService {
  /** Keeps the active field visible above the keyboard from now on. */
  async start(): Promise<void> {
    if (!Capacitor.isPluginAvailable('Keyboard')) return;
    const { Keyboard } = await import('@capacitor/keyboard');
    if (Capacitor.getPlatform() === 'ios') await Keyboard.setAccessoryBarVisible({ isVisible: true });
    await Keyboard.addListener('keyboardDidShow', () => getFocused()?.scrollIntoView({ block: 'end' }));
  }

  /** Lets the page scroll while the keyboard is open. Only needed on iOS. */
  async letScroll(): Promise<void> {
    if (!Capacitor.isPluginAvailable('Keyboard') || Capacitor.getPlatform() !== 'ios') return;
    const { Keyboard } = await import('@capacitor/keyboard');
    await Keyboard.setScroll({ isDisabled: false });
  }
}

/** Returns the focused element, even inside the framework's components. */
function getFocused(): Element | null {
  let focused = document.activeElement;
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement;
  return focused;
}
