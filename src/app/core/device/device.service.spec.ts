/*
 * Checks that the device's id and details outlive a restart, which is played by building a fresh
 * service while `localStorage` stays as it was.
 */
import { TestBed } from '@angular/core/testing';
import { Platform } from '@ionic/angular/platform';
import { DeviceService } from './device.service';

describe('DeviceService', () => {
  function start(...platforms: string[]): DeviceService {
    const platform = { is: (name: string) => platforms.includes(name) };
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({ providers: [{ provide: Platform, useValue: platform }] });
    return TestBed.inject(DeviceService);
  }

  beforeEach(() => localStorage.clear());

  it('keeps its id, and creates a new one on a new phone', () => {
    const id = start().getUniqueID();
    // A capital letter and a number from 0 to 999999999, without leading zeros.
    expect(id).toMatch(/^[A-Z](?:0|[1-9]\d{0,8})$/);
    expect(start().getUniqueID()).toBe(id);
    localStorage.clear();
    expect(start().getUniqueID()).not.toBe(id);
  });

  it("reads the phone's details only once", async () => {
    const info = await start('mobileweb', 'ios').getInfo();
    expect(info).toMatchObject({
      device: {},
      isWebView: true,
      isIOS: true,
      isIPad: false,
      isAndroid: false,
      isWindowsPhone: false,
      currentPlatform: 'web',
    });
    // A fresh reading on Android would set `isAndroid` to true and `isIOS` to false, so equality
    // proves that the stored details were returned.
    expect(await start('android').getInfo()).toEqual(info);
  });
});
