import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';

/** What the phone shows around the app: its status bar, and the picture while the app starts. */
@Injectable({ providedIn: 'root' })
export class PhoneScreenService {
  /** Light signs, for a dark ground. */
  useLightStatusBar(): Promise<void> {
    return this.#setStatusBar('Dark');
  }

  /** Dark signs, for a light ground. */
  useDarkStatusBar(): Promise<void> {
    return this.#setStatusBar('Light');
  }

  async hideSplash(): Promise<void> {
    if (!Capacitor.isPluginAvailable('SplashScreen')) return;
    const { SplashScreen } = await import('@capacitor/splash-screen');
    await SplashScreen.hide();
  }

  /** The plugin names the ground, not the signs. */
  async #setStatusBar(ground: 'Dark' | 'Light'): Promise<void> {
    if (!Capacitor.isPluginAvailable('StatusBar')) return;
    const { StatusBar, Style } = await import('@capacitor/status-bar');
    await StatusBar.setStyle({ style: Style[ground] });
  }
}
