import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';

/** Of texts in forms, in pixels. */
const LINE_HEIGHT = 24;

/** The on-screen keyboard in the phone app. Browsers manage theirs themselves. */
@Injectable({ providedIn: 'root' })
export class KeyboardService {
  /** Keeps the active field visible above the keyboard from now on. In a long text, keeps the tapped line visible. */
  async start(): Promise<void> {
    if (!Capacitor.isPluginAvailable('Keyboard')) return;
    const { Keyboard } = await import('@capacitor/keyboard');
    if (Capacitor.getPlatform() === 'ios') await Keyboard.setAccessoryBarVisible({ isVisible: true });
    document.addEventListener('click', endAtTap);
    await Keyboard.addListener('keyboardDidShow', showActiveField);
  }

  /** Lets the page scroll while the keyboard is open. Only needed on iOS. */
  async letScroll(): Promise<void> {
    if (!Capacitor.isPluginAvailable('Keyboard') || Capacitor.getPlatform() !== 'ios') return;
    const { Keyboard } = await import('@capacitor/keyboard');
    await Keyboard.setScroll({ isDisabled: false });
  }
}

/** Makes `scrollIntoView` treat the tapped line as the end of a text area. */
function endAtTap({ target, clientY }: MouseEvent): void {
  if (!(target instanceof HTMLTextAreaElement)) return;
  const { top, bottom } = target.getBoundingClientRect();
  // After a tap on the label, some browsers send a click at the label's position.
  const below = clientY < top ? 0 : bottom - clientY;
  target.style.scrollMarginBottom = `${Math.min(0, LINE_HEIGHT - below)}px`;
}

function showActiveField(): void {
  let focused = document.activeElement;
  // It may be inside the framework's components.
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement;
  // A formatted text scrolls inside its frame, above the toolbar.
  (focused?.closest('app-rich-text') ?? focused)?.scrollIntoView({ block: 'end' });
  const cursor = getSelection()?.focusNode;
  const paragraph = cursor instanceof Element ? cursor : cursor?.parentElement;
  // Only a formatted text contains the cursor.
  if (paragraph && focused?.contains(paragraph)) paragraph.scrollIntoView({ block: 'nearest' });
}
