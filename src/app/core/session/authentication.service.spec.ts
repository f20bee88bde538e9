/*
 * Checks what remains after a logout: values of the device stay, while the token, filters and
 * cached records go. Each test starts from the same stored session, logs out through the real
 * services and reads the result back through them. One test makes clearing the database fail, and
 * another covers the separate last step, which resets the state held in memory.
 */
import { TestBed } from '@angular/core/testing';
import { NavController } from '@ionic/angular/nav-controller';
import { AppConstants } from '@core/constants/app.constants';
import { UserConstants } from '@core/constants/user.constants';
import { StateService } from '@core/state/state.service';
import { AuthenticationService } from './authentication.service';
import { BrandModel } from './brand.model';
import { KeyValueStore } from './key-value-store';
import { StorageService } from './storage.service';

describe('ending a session', () => {
  let authentication: AuthenticationService;
  let storage: StorageService;
  let state: StateService;

  beforeEach(async () => {
    // Browser storage outlives a test, so it is emptied before the services are created and
    // filled.
    localStorage.clear();
    // The empty object has no methods, so nothing here can really navigate.
    TestBed.configureTestingModule({ providers: [{ provide: NavController, useValue: {} }] });
    authentication = TestBed.inject(AuthenticationService);
    storage = TestBed.inject(StorageService);
    state = TestBed.inject(StateService);
    storage.setToken('t');
    storage.setNativeStorage(AppConstants.DEVICE_UNIQUE_ID, 'K12');
    storage.setNativeStorage(UserConstants.REMEMBER_USERS_REQUEST, [{ session_id: 's' }]);
    storage.setNativeStorage(AppConstants.CALENDER_CATEGORY_FILTER_KEY, ['1']);
    await storage.set('clients', ['private']);
  });

  it("keeps the device's data, but none of the account's", async () => {
    await authentication.handleLogout();
    expect(authentication.isUserLogined()).toBe(false);
    expect(authentication.isRememberUser()).toBe(true);
    expect(storage.getDeviceId()).toBe('K12');
    expect(storage.getNativeStorage(AppConstants.CALENDER_CATEGORY_FILTER_KEY)).toBeNull();
    // The setup doesn't store this key, and it must read as null as well.
    expect(storage.getNativeStorage(AppConstants.TRAINER_FILTER_PAST_KEY)).toBeNull();
    expect(await storage.get('clients')).toBeNull();
  });

  it("works if the database can't be cleared, and ignores the remaining data", async () => {
    const log = vi.spyOn(console, 'error').mockReturnValue();
    // The replaced method deletes nothing, so the record from the setup can still be in the
    // database when it is read below.
    const clear = vi.spyOn(TestBed.inject(KeyValueStore), 'clear').mockRejectedValue(new Error('locked'));
    await authentication.handleLogout();
    expect(authentication.isUserLogined()).toBe(false);
    expect(await storage.get('clients')).toBeNull();
    // The real method is back before the next write. A new record must be readable again, so
    // ignoring the old data can't block the storage for good.
    clear.mockRestore();
    await storage.set('clients', ['next']);
    expect(await storage.get('clients')).toEqual(['next']);
    log.mockRestore();
  });

  it('resets the state once, before the next session begins', async () => {
    state.brand.set(new BrandModel({ id: '7' }));
    state.globalState.begin();
    state.mainPreviousRoute = '/tabs/dashboard/summary';
    await authentication.handleLogout();
    // The state is only checked after both steps, the logout and then its completion.
    authentication.finishLogout();
    expect(state.globalState.isLoadingScreen()).toBe(false);
    expect(state.mainPreviousRoute).toBe('');
    // The brand set before the logout survives the reset, unlike the loading state and the
    // previous route.
    expect(state.brand().id).toBe('7');
    const { globalState } = state;
    authentication.finishLogout();
    // Compares identity, not content: a second call must not replace the object, as the next
    // session may already be using it.
    expect(state.globalState).toBe(globalState);
  });
});
