import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';

/** The phone's status bar, and the splash screen while the app starts. */
@Injectable({ providedIn: 'root' })
export class PhoneScreenService {
  /** Light icons, for a dark background. */
  useLightStatusBar(): Promise<void> {
    return this.#setStatusBar('Dark');
  }

  /** Dark icons, for a light background. */
  useDarkStatusBar(): Promise<void> {
    return this.#setStatusBar('Light');
  }

  async hideSplash(): Promise<void> {
    if (!Capacitor.isPluginAvailable('SplashScreen')) return;
    const { SplashScreen } = await import('@capacitor/splash-screen');
    await SplashScreen.hide();
  }

  /** The plugin's styles are named after the background, not the icons. */
  async #setStatusBar(ground: 'Dark' | 'Light'): Promise<void> {
    if (!Capacitor.isPluginAvailable('StatusBar')) return;
    const { StatusBar, Style } = await import('@capacitor/status-bar');
    await StatusBar.setStyle({ style: Style[ground] });
  }
}
