/*
 * Lets the user edit the organization part of the profile through a form and a set of modal
 * pickers. The country and currency lists load beside the profile, and computed signals combine
 * them with the record into what is displayed, so a displayed value updates whichever arrives
 * last. The pickers write into the shared record through its field signals or through an update of
 * the whole record. Saving goes through `write`, which can stop before the inherited save.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { MessageConstants } from '@core/constants/message.constants';
import { Choices } from '@core/data/choices';
import { ModalService } from '@core/feedback/modal.service';
import { fields } from '@core/records/fields';
import { isEmpty } from '@core/records/texts';
import { UserModel } from '@core/session/user.model';
import type { Country } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { CountrySingleSelectionComponent } from '@core/ui/country-selection/country-single-selection.component';
import { CurrencySingleSelectionComponent } from '@core/ui/country-selection/currency-single-selection.component';
import { FlagComponent } from '@core/ui/flag/flag.component';
import { FORM } from '@core/ui/form';
import { RecordFrameComponent } from '@core/ui/record-frame/record-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import type { Organization } from '../profile';
import { ProfilePage } from '../profile-page';
import { countryByCode, inCountry, readCountries, readCurrencies, timezonesOf } from './account-choices';
import { TimezoneSelection } from './timezone-selection.component';

const UNKNOWN: Organization = {
  business_name: '',
  address: '',
  city: '',
  state: '',
  zip: '',
  country_id: '',
  currency: '',
  phone: '',
  phone_code: '',
  timezone: '',
  date_format: '',
  measurement: '',
};

/** The address, currency, time zone and units of the business. */
@Component({
  selector: 'app-setting-account',
  imports: [FORM, FlagComponent, IonIcon, RecordFrameComponent, RetryComponent],
  templateUrl: './setting-account.page.html',
  styleUrl: './setting-account.page.css',
})
export default class SettingAccountPage extends ProfilePage<Organization> {
  readonly #modal = inject(ModalService);
  readonly #state = inject(StateService);

  readonly name = 'account settings';
  protected readonly part = 'organization';
  protected readonly emptyRecord = UNKNOWN;
  /**
   * The record is inherited, so it already exists when this initialiser runs. Setting one of these
   * field signals changes the record itself.
   */
  protected readonly business = fields(this.record);
  protected readonly countries = new Choices('countries', () => readCountries(this.users));
  protected readonly currencies = new Choices('currencies', () => readCurrencies(this.users));

  /** Clients' stored payment methods depend on the country and currency. */
  protected readonly isLocked = computed(() =>
    Boolean(this.#state.globalState.user().has_clientpay_no_paypal),
  );
  protected readonly country = computed(() =>
    this.countries.rows().find(({ id }) => id === this.business.country_id()),
  );
  /**
   * Shows the code alone until the currency list has loaded, then adds the sign. For example,
   * "AUD" becomes "AUD - $". Filtering out empty parts avoids a dangling dash.
   */
  protected readonly currency = computed(() => {
    const code = this.business.currency();
    const sign = this.currencies.rows().find(({ id }) => id === code)?.sign;
    return [code, sign].filter(Boolean).join(' - ');
  });
  /** The country chosen for the calling code, as several countries can share one. */
  readonly #chosenCallingCountry = signal<Partial<Country>>({});
  /**
   * A code in the record wins over the one of the business's country. The default waits for
   * `isLoaded`, so that it doesn't appear while the real code is still on its way.
   */
  protected readonly phoneCode = computed(
    () =>
      this.business.phone_code() ||
      this.country()?.phone_code ||
      (this.isLoaded() ? UserModel.AUSTRALIA_PHONE_CODE : ''),
  );
  /**
   * The remembered country counts only while its code is still the current one. If Canada was
   * chosen for code 1, it stays selected although the United States shares that code. Once the
   * code changes in another way, the lookup by code takes over, with the business's country passed
   * along.
   */
  protected readonly callingCountry = computed(() =>
    this.#chosenCallingCountry().phone_code === this.phoneCode()
      ? this.#chosenCallingCountry()
      : countryByCode(this.countries.rows(), this.phoneCode(), this.business.country_id()),
  );

  readonly #timezones = computed(() => {
    const profile = this.profile();
    return profile ? timezonesOf(profile) : [];
  });
  protected readonly timezone = computed(() =>
    this.#timezones().find(({ id }) => id === this.business.timezone()),
  );
  protected readonly dateFormats = computed(() =>
    Object.entries(this.profile()?.static_data?.date_format ?? {}).map(([id, name]) => ({ id, name })),
  );
  /**
   * The service sends only names, so the position in the list is the id: the second name gets "1".
   * Reordering or filtering before this step would change what a stored id refers to.
   */
  protected readonly measurements = computed(() =>
    (this.profile()?.static_data?.measurements ?? []).map((name, index) => ({ id: String(index), name })),
  );

  /**
   * The three loads run side by side, as none needs the result of another. If one rejects, so does
   * this method.
   */
  override async ngOnEnter(): Promise<void> {
    await Promise.all([super.ngOnEnter(), this.countries.load(), this.currencies.load()]);
  }

  protected override async write(typed: Organization): Promise<unknown> {
    // The names come from the loaded profile, not from this form. If one is empty, the user gets a
    // message and nothing is passed to the inherited `write`.
    const { first, last } = this.profile()?.personal ?? {};
    if (isEmpty(first) || isEmpty(last)) {
      this.toast.danger(MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE);
      return null;
    }
    return super.write(typed);
  }

  protected async chooseCountry(): Promise<void> {
    const countries = this.countries.rows();
    const selectedId = this.business.country_id();
    const result = await this.#modal.openModal(CountrySingleSelectionComponent, { countries, selectedId });
    const country = countries.find(({ id }) => id === result?.selectedId);
    // A dismissed picker finds no country and leaves the record alone. A choice goes through
    // `inCountry` with the whole record, not just into `country_id`.
    if (country) this.record.update((organization) => inCountry(organization, country));
  }

  protected async chooseCurrency(): Promise<void> {
    const result = await this.#modal.openModal(CurrencySingleSelectionComponent, {
      currencies: this.currencies.rows(),
      selectedId: this.business.currency(),
    });
    if (result?.selectedId) this.business.currency.set(result.selectedId);
  }

  protected async chooseCode(): Promise<void> {
    const result = await this.#modal.openModal(CountrySingleSelectionComponent, {
      countries: this.countries.rows(),
      selectedId: this.callingCountry()?.id,
      isPhoneCode: true,
    });
    // A country without a calling code is treated like a cancelled choice. Storing an empty code
    // would make `phoneCode` fall back to another one.
    if (!result?.country.phone_code) return;
    this.#chosenCallingCountry.set(result.country);
    this.business.phone_code.set(result.country.phone_code);
  }

  protected async chooseTimezone(): Promise<void> {
    // The picker takes and returns whole time zones, but the record keeps only the id.
    const result = await this.#modal.openModal(TimezoneSelection, {
      timezones: this.#timezones(),
      selectedTimezone: this.timezone(),
    });
    if (result?.selectedTimezone) this.business.timezone.set(result.selectedTimezone.id);
  }
}
