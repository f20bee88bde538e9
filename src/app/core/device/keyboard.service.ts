import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';

/** The on-screen keyboard of the phone. A plain browser looks after its own. */
@Injectable({ providedIn: 'root' })
export class KeyboardService {
  /** From now on the field being typed in stays in view above the keyboard. */
  async start(): Promise<void> {
    if (!Capacitor.isPluginAvailable('Keyboard')) return;
    const { Keyboard } = await import('@capacitor/keyboard');
    if (Capacitor.getPlatform() === 'ios') await Keyboard.setAccessoryBarVisible({ isVisible: true });
    await Keyboard.addListener('keyboardDidShow', () => getFocused()?.scrollIntoView({ block: 'end' }));
  }

  /** Lets the view scroll while the keyboard is open. Only iOS can hold it. */
  async letScroll(): Promise<void> {
    if (!Capacitor.isPluginAvailable('Keyboard') || Capacitor.getPlatform() !== 'ios') return;
    const { Keyboard } = await import('@capacitor/keyboard');
    await Keyboard.setScroll({ isDisabled: false });
  }
}

/** The focused element, also inside the framework's own components. */
function getFocused(): Element | null {
  let focused = document.activeElement;
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement;
  return focused;
}
