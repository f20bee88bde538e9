/*
 * Loads the business's form into a modal, collects the input and sends it off. Questions,
 * preferences and signature are parts of one `EditedForm` input, while the `form` signal holds the
 * definition and switches the template from skeleton to form. Saving goes through
 * `AnswersService.store`, which calls back `renew` if the answers are refused, so the definition
 * can change while the client is still filling it in. `#finish` ends the draft and closes the
 * modal; a form that can't be loaded or has nothing to fill in closes it without that.
 */
import { Component, inject, input, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { AppConstants } from '@core/constants/app.constants';
import { MessageConstants } from '@core/constants/message.constants';
import { type Outcome, outcome } from '@core/data/outcome';
import { AlertService } from '@core/feedback/alert.service';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { EditedForm } from '@core/page/edited-form';
import { SafePipe } from '@core/pipes/safe.pipe';
import { fields } from '@core/records/fields';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { forClientText } from '../for-client-text';
import { SettingService } from '../setting.service';
import { AnswersService } from './answers.service';
import { readPreferences } from './communication-preferences';
import { PreferenceTableComponent } from './preference-table.component';
import { QuestionForm, NO_INPUT, inputOptions } from './question-form';
import { QuestionListComponent } from './question-list.component';
import { SignatureComponent } from './signature.component';

interface ClientForm {
  /** The key of the form if it has already been completed, e.g. by the other parent. */
  readonly filled_key?: string;
  readonly quests_builder_data?: unknown;
  readonly exist_signature?: { readonly label?: string } | null;
  readonly exist_communication_preferences?: {
    readonly label?: string;
    readonly preferences?: object | null;
  } | null;
}

/**
 * The business's client form, for clients who must complete it before they can continue. Otherwise they can
 * only sign out or return to the master account. The answers are kept as a draft until they are saved.
 */
@Component({
  selector: 'app-client-questions',
  imports: [
    ModalFrameComponent,
    PreferenceTableComponent,
    QuestionListComponent,
    SafePipe,
    SaveFooterComponent,
    SignatureComponent,
    SkeletonComponent,
  ],
  template: `
    <app-modal-frame title="Client form" [subtitle]="forClientText()" [back]="leave">
      @if (form(); as clientForm) {
        <app-question-list [form]="questions" />
        @if (preferences(); as flags) {
          <h2 [innerHTML]="clientForm.exist_communication_preferences?.label | safe"></h2>
          <app-preference-table [flags]="flags" (flagsChange)="preferences.set($event)" />
        }
        @if (clientForm.exist_signature; as item) {
          <app-signature
            [label]="item.label ?? ''"
            [hasError]="isUnsigned() && !signature()"
            [(value)]="signature"
          />
        }
      } @else {
        <app-skeleton kind="line" />
      }
      <app-save-footer slot="foot" [disabled]="!form()" [save]="onSave" />
    </app-modal-frame>
  `,
  styles: `
    app-signature,
    app-preference-table {
      margin: 12px var(--side) 24px;
    }

    h2 {
      margin: 24px var(--side) 0;
      font: 900 18px/24px var(--ion-font-family);
    }
  `,
})
export class ClientQuestions {
  readonly #settings = inject(SettingService);
  readonly #answers = inject(AnswersService);
  readonly #toast = inject(ToastService);
  readonly #alert = inject(AlertService);
  readonly #storage = inject(StorageService);
  protected readonly state = inject(StateService);

  /**
   * `onClose` dismisses with `dismissed: true`, whereas `leave` dismisses without a value.
   */
  readonly handle = injectModal<{ readonly dismissed: true }>();
  readonly signOut = input.required<() => unknown>();
  /** Returns a family member to the master account. */
  readonly switchToMaster = input<(() => unknown) | null>(null);
  /** Null until loaded. */
  protected readonly form = signal<ClientForm | null>(null);
  protected readonly forClientText = forClientText();
  protected readonly isUnsigned = signal(false);
  /**
   * Read once, when the component is created, and then used both for the draft and for saving.
   * `state` must be declared above, as field initializers run in order.
   */
  readonly #clientId = this.state.globalState.user().id ?? '';
  /**
   * `inputOptions` is spread first, so the options below win over any of the same name.
   */
  readonly #edited = new EditedForm('client form', {
    ...inputOptions,
    opened: () => NO_INPUT,
    recordId: () => this.#clientId,
    isReady: () => this.form() !== null,
    isQuiet: true,
  });
  readonly #input = fields(this.#edited.form);
  protected readonly questions = new QuestionForm('client', this.#input.questions);
  protected readonly preferences = this.#input.preferences;
  protected readonly signature = this.#input.signature;

  constructor() {
    void this.getClientQuestions();
  }

  /**
   * Closes the modal if loading fails or the form is empty, so the client isn't held up by a form
   * that can't be completed.
   */
  async getClientQuestions(): Promise<void> {
    const { done, ended, error, payload } = await this.#read();
    if (!done) {
      if (!ended) this.#toast.danger(error || MessageConstants.CLIENT_ERROR_MESSAGE);
      return this.onClose();
    }
    const form: ClientForm = payload;
    const { exist_signature, exist_communication_preferences: preferences } = form;
    // Has to run before the check for an empty form, which counts the prepared questions. A form
    // with only a signature or only preferences isn't empty.
    this.questions.prepare(form.quests_builder_data);
    if (!exist_signature && !preferences && !this.questions.questions().length) {
      this.#toast.info('No client form available');
      return this.onClose();
    }
    this.#show(form);
    // Comes after `#show`, so the input it starts from already includes the preferences read from
    // the server.
    this.#edited.begin(this.#edited.form());
  }

  async #read(): Promise<Outcome> {
    const { user_id, id } = this.state.globalState.user();
    // A failed request becomes null and goes through `outcome` like any reply, so callers check
    // `done` instead of catching errors.
    const reply = await lastValueFrom(this.#settings.getClientQuestions(user_id, id)).catch(() => null);
    return outcome(reply, 'result');
  }

  #show(form: ClientForm): void {
    const preferences = form.exist_communication_preferences?.preferences;
    // Preferences already in the input survive a renewal. They are read from the server only if
    // there are none yet, and cleared if the form no longer asks for them.
    if (!preferences || !this.preferences())
      this.preferences.set(preferences ? readPreferences(preferences) : null);
    this.form.set(form);
  }

  /**
   * Runs after the answers were refused. If the form can't be loaded, the current one stays open
   * with its input. If it has been completed under another key, there is nothing left to send and
   * this form is finished too.
   */
  async #renew(): Promise<void> {
    const { done, payload } = await this.#read();
    if (!done) return;
    const form: ClientForm = payload;
    // If this form itself was saved and only the response was lost, send it again, as the preferences still
    // follow.
    if (![undefined, this.questions.key].includes(form.filled_key)) return this.#finish();
    this.questions.renew(form.quests_builder_data);
    this.#show(form);
  }

  readonly onSave = async (): Promise<void> => {
    const isAnswered = this.questions.check();
    // A missing signature is flagged only once the questions are answered. With both missing, this
    // stays false and the message is about the fields; the next attempt then reports the
    // signature.
    this.isUnsigned.set(isAnswered && Boolean(this.form()?.exist_signature) && !this.signature());
    if (!isAnswered || this.isUnsigned()) {
      this.#toast.danger(isAnswered ? 'Digital signature is empty' : 'Please enter all fields');
      return;
    }
    const submission = {
      questions: this.questions,
      signature: this.signature(),
      preferences: this.preferences(),
      renew: () => this.#renew(),
    };
    // Save the draft first, as that isn't possible any more if the session ends during this request.
    this.#edited.storeDraft();
    // If saving fails, the modal stays open with the input, so the client can try again.
    if (await this.#answers.store(this.#clientId, submission)) this.#finish();
  };

  /**
   * Also used when someone else has completed the form. The stored flag marks the form as filled
   * in, which `onClose` alone doesn't do.
   */
  #finish(): void {
    this.#edited.end();
    this.#storage.setNativeStorage(AppConstants.CLIENT_FORCE_QUESTIONS_FILLED_KEY, true);
    this.onClose();
  }

  protected readonly leave = async (): Promise<void> => {
    const switchToMaster = this.switchToMaster();
    // Drafts may contain health information, so none are kept after signing out.
    const isLost = !switchToMaster && this.#edited.isChanged();
    const lost = isLost ? "<br/>What you've entered so far will be lost." : '';
    const answer = await this.#alert.ask({
      header: 'Fill it in later?',
      message: `You can only continue once it's filled in.${lost}`,
      no: 'Fill it in now',
      yes: switchToMaster ? 'Go back' : 'Sign out',
    });
    if (answer !== 'yes') return;
    // Waits until the modal is closed before the account is switched or the session ended.
    await this.handle.dismiss();
    // `signOut` is an input, so `this.signOut()` only returns the function and the last pair of
    // parentheses calls it. `switchToMaster` was already read above.
    await (switchToMaster ?? this.signOut())();
  };

  onClose(): void {
    void this.handle.dismiss({ dismissed: true });
  }
}
