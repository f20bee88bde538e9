import { HttpClient } from '@angular/common/http';
import { Injectable, inject, signal } from '@angular/core';
import { catchError, lastValueFrom, of, timeout } from 'rxjs';
import { type Country, UserService } from '@core/session/user.service';
import type { Item } from '@core/ui/picker/picker.component';
import { environment } from '@environment';

/** A foreign service finds the address. It may be slow or gone, and nobody waits for it longer than this. */
const LOOKUP_TIME = 3000;

/** The countries, states and currencies that a new business can have, and the country that its owner seems to be in. */
@Injectable()
export class SignUpCountries {
  readonly #http = inject(HttpClient);
  readonly #users = inject(UserService);

  readonly currencies = signal<readonly Item[]>([]);
  readonly countries = signal<readonly Country[]>([]);
  /** Names by country id. */
  readonly states = signal<Readonly<Record<string, readonly string[]>>>({});

  /** Resolves to the id of the visitor's country. What can't be loaded leaves its list as it was. */
  async load(): Promise<string | undefined> {
    const [, , , here] = await Promise.allSettled([
      this.#users.getSignUpCurrencyData().then((currencies) => this.currencies.set(currencies)),
      this.#users.getCountryData().then((countries) => this.countries.set(countries ?? [])),
      this.#users.getStateData().then((states) => this.states.set(states ?? {})),
      this.#findCountry(),
    ]);
    return here.status === 'fulfilled' ? here.value : undefined;
  }

  async #findCountry(): Promise<string | undefined> {
    const lookup = this.#http.get<{ readonly ip?: string } | null>(environment.IP_LOOKUP_URL).pipe(
      timeout(LOOKUP_TIME),
      catchError(() => of(null)),
    );
    const found = await this.#users.getCountryByIp((await lastValueFrom(lookup))?.ip);
    return found?.country_id;
  }
}
