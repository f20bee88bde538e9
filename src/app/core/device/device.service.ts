import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Platform } from '@ionic/angular/platform';
import { AppConstants } from '@core/constants/app.constants';
import { StorageService } from '@core/session/storage.service';

/** The phone, as the service is told at login. */
export interface DeviceInfo {
  readonly device: Readonly<Record<string, never>>;
  /** The app runs in a phone's plain browser. */
  readonly isWebView: boolean;
  readonly isIPad: boolean;
  readonly isIOS: boolean;
  readonly isAndroid: boolean;
  readonly isWindowsPhone: false;
  readonly currentPlatform: string;
  readonly currentPlatformVersion: string;
}

const LETTERS = 26;
const NUMBERS = 1_000_000_000;

/** Describes the phone, and gives it the name under which the service remembers its accounts. */
@Injectable({ providedIn: 'root' })
export class DeviceService {
  readonly #storage = inject(StorageService);
  readonly #platform = inject(Platform);

  async getInfo(): Promise<DeviceInfo> {
    const stored = this.#storage.getNativeStorage<DeviceInfo>(AppConstants.DEVICE_INFO);
    if (stored) return stored;
    const system = await readSystem();
    const info: DeviceInfo = {
      device: {},
      isWebView: this.#platform.is('mobileweb'),
      isIPad: this.#platform.is('ipad'),
      isIOS: this.#platform.is('ios'),
      isAndroid: this.#platform.is('android'),
      isWindowsPhone: false,
      currentPlatform: system?.platform ?? Capacitor.getPlatform(),
      currentPlatformVersion: system?.osVersion ?? '',
    };
    if (system) this.#storage.setNativeStorage(AppConstants.DEVICE_INFO, info);
    return info;
  }

  /** Whoever knows the identity sees the accounts remembered on the phone, so it mustn't be easy to guess. */
  getUniqueID(): string {
    const stored = this.#storage.getDeviceId();
    if (stored) return stored;
    const [letter, number] = crypto.getRandomValues(new Uint32Array(2));
    const id = String.fromCharCode('A'.charCodeAt(0) + (letter % LETTERS)) + (number % NUMBERS);
    this.#storage.setNativeStorage(AppConstants.DEVICE_UNIQUE_ID, id);
    return id;
  }
}

/** Nothing when its code can't be loaded over a bad line: nobody's login may fail for want of a version. */
async function readSystem(): Promise<{ readonly platform: string; readonly osVersion: string } | null> {
  try {
    const { Device } = await import('@capacitor/device');
    return await Device.getInfo();
  } catch {
    return null;
  }
}
