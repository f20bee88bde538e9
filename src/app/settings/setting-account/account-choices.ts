import { RefusedRead } from '@core/data/read-reply';
import { UserModel } from '@core/session/user.model';
import type { Country, UserService } from '@core/session/user.service';
import type { Organization, Profile } from '../profile';
import type { Timezone } from './timezone-selection.component';

export interface CountryChoice extends Country {
  /** The first state, if the states are known. */
  readonly state?: string;
}

export interface CurrencyChoice {
  readonly id: string;
  readonly name: string;
  readonly sign: string;
}

export async function readCountries(users: UserService): Promise<readonly CountryChoice[]> {
  const [countries, states] = await Promise.all([users.getCountryData(), users.getStateData()]);
  if (!countries || !states) throw new RefusedRead('');
  return countries.map((country) => ({ ...country, state: states[country.id]?.[0] }));
}

export async function readCurrencies(users: UserService): Promise<readonly CurrencyChoice[]> {
  const signs = await users.getSignUpCurrencies();
  if (!signs) throw new RefusedRead('');
  return (await users.getSignUpCurrencyData()).map((currency) => ({ ...currency, sign: signs[currency.id] }));
}

/** All time zones in one list. */
export function timezonesOf({ static_data }: Profile): readonly Timezone[] {
  return Object.values(static_data?.timezones ?? {}).flatMap((group) =>
    Object.entries(group ?? {}).map(([id, name]) => ({ id, name: `${id} (${name})` })),
  );
}

/**
 * The country whose flag is shown for a calling code. If several countries share the code, the business's own one is
 * preferred. The code of the USA always shows its flag.
 */
export function countryByCode(
  countries: readonly Country[],
  phoneCode: string,
  ownId: string,
): Country | undefined {
  const sharing = countries.filter(({ id, phone_code }) =>
    phoneCode === UserModel.USA_PHONE_CODE ? id === UserModel.USA_CODE : phone_code === phoneCode,
  );
  return sharing.find(({ id }) => id === ownId) ?? sharing[0];
}

/** Changes the country, and with it the currency and, in Australia, the state. */
export function inCountry(organization: Organization, country: CountryChoice): Organization {
  if (country.id === organization.country_id) return organization;
  return {
    ...organization,
    country_id: country.id,
    currency: country.currency || organization.currency,
    state: country.id === UserModel.AUSTRALIA_CODE ? (country.state ?? '') : organization.state,
  };
}
