/*
 * Tests how the sign-up lists and the visitor's country are loaded, and which subdomain is
 * suggested for a business. A stubbed UserService and the HTTP testing backend stand in for the
 * server, so each lookup test decides which request fails or stays open. Both start load first,
 * settle the IP request next and only then await the country id, because load can't finish before
 * that request has ended.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { UserService } from '@core/session/user.service';
import { environment } from '@environment';
import { RegisterUserModel } from './register-user.model';
import { SignUpCountries } from './sign-up-countries';

const australia = { id: '36', name: 'Australia', iso_code: 'au', phone_code: '61', currency: 'AUD' };

/**
 * Lookups passed in replace the default stubs of the same name, as they're spread last.
 */
function openLists(lookups: Partial<UserService>) {
  TestBed.configureTestingModule({
    providers: [
      SignUpCountries,
      provideHttpClient(),
      provideHttpClientTesting(),
      {
        provide: UserService,
        useValue: {
          getSignUpCurrencyData: async () => [{ id: 'AUD', name: 'AUD - Australian Dollar' }],
          getCountryData: async () => [australia],
          getStateData: async () => ({ 36: ['Tasmania'] }),
          getCountryByIp: async () => ({ country_id: '36' }),
          ...lookups,
        },
      },
    ],
  });
  return TestBed.inject(SignUpCountries);
}

it('offers the lists that have loaded if others fail', async () => {
  const getCountryByIp = vi.fn(async () => ({ country_id: '36' }));
  const lists = openLists({ getCountryByIp, getStateData: () => Promise.reject(new Error('gone')) });
  const countryId = lists.load();
  // The request is already open here, as load subscribes to it before its first await.
  TestBed.inject(HttpTestingController)
    .expectOne(environment.IP_LOOKUP_URL)
    .error(new ProgressEvent('error'));
  expect(await countryId).toBe('36');
  // A failed IP lookup counts as no address, so the country is still requested, with undefined.
  expect(getCountryByIp).toHaveBeenCalledWith(undefined);
  expect([lists.countries(), lists.currencies().length, lists.states()]).toEqual([[australia], 1, {}]);
});

it("doesn't wait for an IP lookup that gets no reply", async () => {
  vi.useFakeTimers();
  const lists = openLists({});
  const countryId = lists.load();
  // Reaches the 3000 ms limit, after which the open request is treated like a failed one.
  await vi.advanceTimersByTimeAsync(3000);
  expect(await countryId).toBe('36');
  vi.useRealTimers();
});

it.each([
  [{ business_name: 'My Gym', first: 'Ann' }, 'mygym'],
  [{ first: 'Ann', last: 'Lee', business_name: ' ' }, 'annlee'],
  [{ business_name: "Zoë's Body & Soul-Studio 24/7" }, 'zoesbodysoul-studio247'],
  [{}, ''],
])('suggests a client area name for %o', (values, address) => {
  expect(new RegisterUserModel(values).suggestedAddress).toBe(address);
});
