/*
 * Loads a business's sign-up form by the ptid in the URL, collects the input and sends it, then
 * signs the new client in. If the business has several locations, a modal asks for one and load
 * runs again with its id. All input lives in one EditedForm, which #show starts anew for each
 * business and #forget ends after signing up or leaving. As loading can overlap with a change of
 * business, replies are compared with the current ptid before they're used.
 */
import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormsModule } from '@angular/forms';
import { ActivatedRoute } from '@angular/router';
import { distinctUntilChanged, lastValueFrom, map } from 'rxjs';
import { RefusedRead } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { EditedForm } from '@core/page/edited-form';
import {
  type CommunicationPreferences,
  readPreferences,
} from '@core/people/client-questions/communication-preferences';
import { PreferenceTableComponent } from '@core/people/client-questions/preference-table.component';
import {
  type FormInput,
  QuestionForm,
  NO_INPUT,
  inputOptions,
} from '@core/people/client-questions/question-form';
import { QuestionListComponent } from '@core/people/client-questions/question-list.component';
import { SignatureComponent } from '@core/people/client-questions/signature.component';
import type { ClientSignupDataModel } from '@core/session/client-signup-data.model';
import { fields } from '@core/records/fields';
import { UserService } from '@core/session/user.service';
import { StateService } from '@core/state/state.service';
import { DateControl } from '@core/ui/controls/date-control.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FieldComponent } from '@core/ui/field/field.component';
import { TcControl } from '@core/ui/terms/tc-control.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { SignInFrameComponent } from '../sign-in-frame/sign-in-frame.component';
import { SignUpNavigation } from '../sign-up-navigation';
import { AuthenticationRelatedAccountsComponent } from './related-accounts.modal';
import { DEFAULT_FIELDS, type SignUp, findSignUpError, toSignUpRecord } from './sign-up-form';

/**
 * Everything the client enters except the acceptance of the terms, which is held in acceptTerm and
 * so isn't part of what mayLeave checks.
 */
interface SignUpInput extends FormInput {
  readonly preferences: CommunicationPreferences;
  /** Entered values by field key. */
  readonly values: Readonly<Record<string, string | null>>;
}

/** Signs up a new client of a business with the business's own form, then signs them in. */
@Component({
  selector: 'app-client-signup',
  imports: [
    DateControl,
    FieldComponent,
    FormsModule,
    PreferenceTableComponent,
    QuestionListComponent,
    SignatureComponent,
    SignInFrameComponent,
    TcControl,
  ],
  templateUrl: './client-signup.page.html',
  styleUrl: './client-signup.page.css',
})
export default class ClientSignupPage {
  readonly #alert = inject(AlertService);
  readonly #loader = inject(LoaderService);
  readonly #state = inject(StateService);
  readonly #users = inject(UserService);
  readonly #writes = inject(WriteService);
  readonly #modals = inject(ModalService);
  readonly #toast = inject(ToastService);
  readonly #navParams = inject(NavParamsService);
  readonly #navigation = inject(SignUpNavigation);
  readonly #destroyed = inject(DestroyRef);

  /**
   * The business or location whose form is shown. It's set before the request starts, so a reply
   * for another id can be recognised as outdated.
   */
  protected readonly ptid = signal('');
  /** Null until the business's form has loaded. */
  protected readonly data = signal<ClientSignupDataModel | null>(null);
  protected readonly acceptTerm = signal(false);
  /** Why the business takes no new clients. */
  protected readonly refusal = signal('');
  protected readonly errorFields = new FieldErrors();
  protected readonly isBusy = computed(() => this.#state.globalState.isLoadingScreen());
  /** Whether the business, or one of its locations, has been selected. */
  readonly #isChosen = signal(false);
  readonly #entered = new EditedForm<SignUpInput>('sign-up', {
    ...inputOptions,
    opened: () => ({ ...NO_INPUT, preferences: readPreferences(), values: {} }),
    recordId: this.ptid,
    isReady: this.#isChosen,
    // On a shared phone, someone else may have started this sign-up.
    name: ({ values: { firstname, lastname } }) =>
      `the sign-up for ${[firstname, lastname].filter(Boolean).join(' ') || 'a new client'}`,
  });
  /**
   * Questions, preferences and signature below come from this same form, so starting or ending it
   * covers them along with the field values.
   */
  readonly #input = fields(this.#entered.form);
  protected readonly questions = new QuestionForm('sign-up', this.#input.questions);
  protected readonly preferences = this.#input.preferences;
  protected readonly signatureBase64 = this.#input.signature;
  /**
   * Default fields come first, then the business's own. An entered value replaces the one in the
   * field; an empty string counts as entered, but null falls back to the field's value.
   */
  protected readonly fields = computed(() =>
    [...DEFAULT_FIELDS, ...(this.data()?.signupFields ?? [])].map((field) => ({
      ...field,
      values: this.#input.values()[field.key] ?? field.values,
    })),
  );

  /**
   * Loads again only when ptid itself changes, not when another query parameter does. A missing
   * ptid is loaded as an empty string.
   */
  constructor() {
    inject(ActivatedRoute)
      .queryParamMap.pipe(
        map((params) => params.get('ptid') ?? ''),
        distinctUntilChanged(),
        takeUntilDestroyed(),
      )
      .subscribe((ptid) => void this.load(ptid, true));
  }

  /** Asks before leaving, as the form may be long. */
  readonly mayLeave = async (): Promise<boolean> => {
    // Leaves without a question if nothing was entered. While something is being written, leaving
    // is refused without asking, so the form isn't dropped before the result is known.
    if (!this.#entered.isChanged()) return true;
    if (this.#state.globalState.writes.isBusy) return false;
    const answer = await this.#alert.ask({
      header: 'Leave sign-up',
      message: "What you've entered will be lost. Do you want to leave?",
    });
    if (answer === 'yes') this.#forget();
    return answer === 'yes';
  };

  readonly onBack = async (): Promise<void> => {
    if (await this.mayLeave()) this.#navParams.backRouter();
  };

  /**
   * Shows the form of a business, then asks for a location if hasLocations allows it and there are
   * some. The form counts as chosen only once that is settled.
   */
  async load(ptid: string, hasLocations: boolean): Promise<void> {
    // Read before the request, as #show starts the form anew and needs these values to carry over
    // the default fields.
    const values = this.#input.values();
    this.ptid.set(ptid);
    this.#isChosen.set(false);
    const loaded = this.#users.getSignupClientData(ptid).pipe(takeUntilDestroyed(this.#destroyed));
    this.refusal.set('');
    // If the page is destroyed first, the stream completes without a value. The default then gives
    // undefined, where lastValueFrom would otherwise reject.
    const data = await this.#loader
      .during(() => lastValueFrom(loaded, { defaultValue: undefined }))
      .catch((error: unknown) => {
        // The user has already seen a message about other errors.
        if (error instanceof RefusedRead) this.refusal.set(error.message);
        return undefined;
      });
    // Another load has changed the id in the meantime, so this reply must not replace its form.
    if (ptid !== this.ptid()) return;
    this.#show(data ?? null, values);
    // A chosen location is loaded with hasLocations false, so its own related accounts don't open
    // the modal again. If loading failed, the form stays not chosen.
    if (hasLocations && data?.related_accs?.length) await this.#chooseLocation(data.related_accs);
    else this.#isChosen.set(Boolean(data));
  }

  /**
   * Stores a value and removes the field's error mark, which was about the previous value.
   */
  protected change(key: string, values: string | null): void {
    this.errorFields.clear(key);
    this.#input.values.update((entered) => ({ ...entered, [key]: values }));
  }

  readonly signUp = async (): Promise<void> => {
    const data = this.data();
    if (!data) return;
    const signUp: SignUp = {
      ptid: this.ptid(),
      data,
      fields: this.fields(),
      questions: this.questions,
      preferences: this.preferences(),
      signature: this.signatureBase64(),
      acceptTerm: this.acceptTerm(),
    };
    // One error is reported at a time, and marks from an earlier attempt are cleared before its
    // fields are marked.
    const error = findSignUpError(signUp);
    this.errorFields.clear();
    if (error) {
      for (const key of error.fields) this.errorFields.mark(key);
      this.#toast.danger(error.message);
      return;
    }
    // Built once and kept, as the email and password are needed for signing in after the form has
    // been cleared.
    const record = toSignUpRecord(signUp);
    const done = await this.#writes.runWrite({
      send: () => this.#users.signUpClient(record),
      form: this.#entered,
      ok: 'Awesome, your account has been created! Signed in...',
    });
    // The business may have changed its form, which could be why sending failed. A failed reload
    // is ignored, so the client can go on with the form as it is.
    if (!done) return void this.#reloadForm().catch(() => undefined);
    // The password is taken out of the form before the form ends. Signing in uses the copy in the
    // record.
    this.change('password', null);
    this.#forget();
    await this.#navigation.signIn(record.email, record.password, record.pt_id);
  };

  /** Shows a business's form. Values of the default fields are kept when the business changes. */
  #show(data: ClientSignupDataModel | null, entered: SignUpInput['values']): void {
    this.data.set(data);
    // Only default fields carry over: a first name typed for one location stays for the next, but
    // a birthday is dropped, as the next form may not ask for it.
    const values = Object.fromEntries(DEFAULT_FIELDS.map(({ key }) => [key, entered[key] ?? null]));
    this.#entered.begin({ ...NO_INPUT, preferences: readPreferences(), values });
    this.questions.prepare(data?.questions);
    // Begins again from the form as prepare has left it, so that the prepared questions belong to
    // the starting point and don't count as input when leaving.
    this.#entered.begin(this.#entered.form());
    this.errorFields.clear();
  }

  /** Removes the entered data from the phone after signing up or leaving. */
  #forget(): void {
    this.#entered.end();
  }

  /** Reloads the form in case the business has changed it. Entered values are kept. */
  async #reloadForm(): Promise<void> {
    const ptid = this.ptid();
    const data = await lastValueFrom(this.#users.getSignupClientData(ptid));
    // Keeps the present form if nothing came back or another business has been opened since.
    if (!data || ptid !== this.ptid()) return;
    // Uses renew instead of #show, which would clear the answers and the values of the business's
    // own fields.
    this.questions.renew(data.questions);
    this.data.set(data);
  }

  /**
   * Leaving the modal without a location goes back, which may ask first if something was entered.
   * If the modal closes without a result, nothing happens and the form stays not chosen.
   */
  async #chooseLocation(relatedAccounts: NonNullable<ClientSignupDataModel['related_accs']>): Promise<void> {
    const choice = await this.#modals.openModal(AuthenticationRelatedAccountsComponent, { relatedAccounts });
    if (choice?.ptId) await this.load(choice.ptId, false);
    else if (choice) await this.onBack();
  }
}
