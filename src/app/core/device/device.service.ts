import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Platform } from '@ionic/angular/platform';
import { AppConstants } from '@core/constants/app.constants';
import { StorageService } from '@core/session/storage.service';

/** Details of the device, which the service receives at sign-in. */
export interface DeviceInfo {
  readonly device: Readonly<Record<string, never>>;
  /** Whether the app runs in a phone's browser instead of being installed. */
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

/** Describes the device, and gives it an id by which the service remembers its accounts. */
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

  /** The id must be hard to guess, as it gives access to the list of accounts remembered on the device. */
  getUniqueID(): string {
    const stored = this.#storage.getDeviceId();
    if (stored) return stored;
    const [letter, number] = crypto.getRandomValues(new Uint32Array(2));
    const id = String.fromCharCode('A'.charCodeAt(0) + (letter % LETTERS)) + (number % NUMBERS);
    this.#storage.setNativeStorage(AppConstants.DEVICE_UNIQUE_ID, id);
    return id;
  }
}

/** Returns null if the code can't be loaded, as signing in must work without these details. */
async function readSystem(): Promise<{ readonly platform: string; readonly osVersion: string } | null> {
  try {
    const { Device } = await import('@capacitor/device');
    return await Device.getInfo();
  } catch {
    return null;
  }
}
