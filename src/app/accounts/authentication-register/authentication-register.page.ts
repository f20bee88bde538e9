/*
 * Collects the details of a new business, validates them, registers the account and signs in with
 * the same email and password. The form is a single record in a signal, which fields exposes as
 * one signal per property, so the template and the methods share the same values. SignUpCountries
 * supplies the countries, currencies and states, and a change of country also updates the currency
 * and state. FieldErrors holds the marks that validation and refused requests leave on the fields.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { isPasswordLength } from '@core/records/password';
import { MessageConstants } from '@core/constants/message.constants';
import { WriteService } from '@core/data/write.service';
import { openExternal } from '@core/device/open-external';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { fields } from '@core/records/fields';
import { isEmail } from '@core/records/texts';
import { UserModel } from '@core/session/user.model';
import { UserService } from '@core/session/user.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FieldValueDirective } from '@core/ui/field/field-value.directive';
import { FieldComponent } from '@core/ui/field/field.component';
import { FlagComponent } from '@core/ui/flag/flag.component';
import { CountrySingleSelectionComponent } from '@core/ui/country-selection/country-single-selection.component';
import { CurrencySingleSelectionComponent } from '@core/ui/country-selection/currency-single-selection.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { environment } from '@environment';
import { SignInFrameComponent } from '../sign-in-frame/sign-in-frame.component';
import { SignUpNavigation } from '../sign-up-navigation';
import { RegisterUserModel } from './register-user.model';
import { SignUpCountries } from './sign-up-countries';

/**
 * Compared with the server's error as a whole, so it must match that text exactly.
 */
const ADDRESS_TAKEN = 'Sorry, this address is taken.';
/**
 * The state is missing here because it is only required in Australia, where validation adds it.
 */
const REQUIRED = [
  'email',
  'password',
  'first',
  'last',
  'webaddr',
  'currency',
  'country_id',
  'phone',
] as const;

/** Registers a new business, and signs its owner in. */
@Component({
  selector: 'app-authentication-register',
  imports: [FieldComponent, FieldValueDirective, FlagComponent, FormsModule, SignInFrameComponent],
  providers: [SignUpCountries],
  templateUrl: './authentication-register.page.html',
  styleUrl: './authentication-register.page.css',
})
export default class AuthenticationRegisterPage {
  readonly #loader = inject(LoaderService);
  readonly #users = inject(UserService);
  readonly #writes = inject(WriteService);
  readonly #modals = inject(ModalService);
  readonly #navParams = inject(NavParamsService);
  /**
   * Provided by this component, so the lists belong to this page and are discarded with it.
   */
  readonly #countries = inject(SignUpCountries);
  readonly #navigation = inject(SignUpNavigation);

  readonly #record = signal(new RegisterUserModel());
  protected readonly user = fields(this.#record);
  protected readonly errors = new FieldErrors<keyof RegisterUserModel>();
  protected readonly domain = environment.DOMAIN;
  protected readonly isAustralian = computed(() => this.user.country_id() === UserModel.AUSTRALIA_CODE);
  /**
   * Empty for a country without states, and also until the lists are loaded.
   */
  protected readonly states = computed(() => this.#countries.states()[this.user.country_id()] ?? []);
  protected readonly countrySelected = computed(
    () => this.#countries.countries().find(({ id }) => id === this.user.country_id())?.name,
  );
  /**
   * Shows the currency's id until the list is loaded, or if the list doesn't contain it.
   */
  protected readonly currencySelected = computed(() => {
    const currency = this.user.currency();
    return this.#countries.currencies().find(({ id }) => id === currency)?.name ?? currency;
  });

  constructor() {
    // Not awaited, so the form can be shown while the lists load.
    void this.#loadCountries();
  }

  readonly onBack = (): unknown => this.#navParams.goBack('/authentication-login');

  /** Also replaces a name the user has entered, as it may no longer fit. */
  protected suggestAddress(): void {
    this.user.webaddr.set(this.#record().suggestedAddress);
    this.errors.clear('webaddr');
  }

  protected async selectCountry(): Promise<void> {
    // Tries again if the lists haven't arrived, for example after a failed load.
    if (!this.#countries.countries().length) await this.#loadCountries();
    // Read after the load, which may have just filled in a default country.
    const selectedId = this.user.country_id();
    const result = await this.#modals.openModal(CountrySingleSelectionComponent, {
      countries: this.#countries.countries(),
      selectedId,
    });
    // If the country doesn't change, keep the selected currency.
    if (result?.selectedId && result.selectedId !== selectedId) this.#changeCountry(result.selectedId);
  }

  protected async selectCurrency(): Promise<void> {
    if (!this.#countries.currencies().length) await this.#loadCountries();
    const result = await this.#modals.openModal(CurrencySingleSelectionComponent, {
      currencies: this.#countries.currencies(),
      selectedId: this.user.currency(),
    });
    // Closing the list without a choice keeps the current currency.
    if (!result?.selectedId) return;
    this.user.currency.set(result.selectedId);
    this.errors.clear('currency');
  }

  protected openWebsite(page: string): void {
    openExternal(environment.BASE_URL + page);
  }

  readonly register = async (): Promise<void> => {
    const record = this.#validate();
    if (!record) return;
    const registered = await this.#writes.runWrite({
      send: () => this.#users.register(record),
      ok: 'Awesome, your account has been created! Signed in...',
      // Lets a refusal mark the field it concerns before its message is shown.
      refused: (error) => this.#explain(error),
      adds: 'account',
    });
    if (!registered) return;
    // Empties the password in the form. The sign-in below still has it, because record is a
    // separate copy made by the validation.
    this.user.password.set(undefined);
    await this.#navigation.signIn(record.email ?? '', record.password ?? '');
  };

  /** Returns the record to send, or null after showing an error. */
  #validate(): RegisterUserModel | null {
    const record = this.#record();
    const email = record.email?.trim();
    this.errors.clear();
    // The format checks only run once the required fields are filled in, and the password is only
    // checked if the email is valid. The user therefore sees one kind of problem at a time.
    if (this.errors.require(record, this.isAustralian() ? [...REQUIRED, 'state'] : REQUIRED)) {
      if (!isEmail(email)) this.errors.mark('email', MessageConstants.INVALID_EMAIL_MESSAGE);
      else if (!isPasswordLength(record.password))
        this.errors.mark('password', MessageConstants.PASSWORD_LENGTH_MESSAGE);
    }
    if (!this.errors.check()) return null;
    // Sends the trimmed email, and null as the state outside Australia, so a state left in the
    // form isn't submitted.
    return new RegisterUserModel({ ...record, email, state: this.isAustralian() ? record.state : null });
  }

  #explain(error: string): string {
    if (error !== ADDRESS_TAKEN) return error;
    this.errors.mark('webaddr');
    return `${error}<br/> Please enter another address for the Client Area`;
  }

  async #loadCountries(): Promise<void> {
    const countryId = await this.#loader.during(() => this.#countries.load());
    // The suggested country only fills a gap. A country that the user chose while the lists were
    // loading is kept.
    if (countryId && !this.user.country_id()) this.#changeCountry(countryId);
  }

  #changeCountry(id: string): void {
    const country = this.#countries.countries().find((other) => other.id === id);
    // Builds a new record, as a signal doesn't notify its readers when the same object is set
    // again. Country, currency and state change in one update, so no reader sees a mix of old and
    // new. The currency is kept if the country has none, and the state becomes the first of the
    // new country, or empty.
    this.#record.update(
      (record) =>
        new RegisterUserModel({
          ...record,
          country_id: id,
          currency: country?.currency ?? record.currency,
          state: this.#countries.states()[id]?.[0] ?? '',
        }),
    );
    // Both fields may have just been filled in, so their old error marks no longer apply.
    this.errors.clear('country_id');
    this.errors.clear('currency');
  }
}
