import { HttpClient } from '@angular/common/http';
import { Injectable, inject, signal } from '@angular/core';
import { catchError, lastValueFrom, of, timeout } from 'rxjs';
import { type Country, UserService } from '@core/session/user.service';
import type { Item } from '@core/ui/picker/picker.component';
import { environment } from '@environment';

/** How long to wait for the IP address, which comes from an external service. */
const LOOKUP_TIMEOUT = 3000;

/** Countries, states and currencies for a new business, and the visitor's country. */
@Injectable()
export class SignUpCountries {
  readonly #http = inject(HttpClient);
  readonly #users = inject(UserService);

  readonly currencies = signal<readonly Item[]>([]);
  readonly countries = signal<readonly Country[]>([]);
  /** Names by country id. */
  readonly states = signal<Readonly<Record<string, readonly string[]>>>({});

  /** Resolves to the id of the visitor's country. Lists that fail to load stay unchanged. */
  async load(): Promise<string | undefined> {
    const [, , , country] = await Promise.allSettled([
      this.#users.getSignUpCurrencyData().then((currencies) => this.currencies.set(currencies)),
      this.#users.getCountryData().then((countries) => this.countries.set(countries ?? [])),
      this.#users.getStateData().then((states) => this.states.set(states ?? {})),
      this.#findCountry(),
    ]);
    return country.status === 'fulfilled' ? country.value : undefined;
  }

  async #findCountry(): Promise<string | undefined> {
    const lookup = this.#http.get<{ readonly ip?: string } | null>(environment.IP_LOOKUP_URL).pipe(
      timeout(LOOKUP_TIMEOUT),
      catchError(() => of(null)),
    );
    const found = await this.#users.getCountryByIp((await lastValueFrom(lookup))?.ip);
    return found?.country_id;
  }
}
