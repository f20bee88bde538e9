import {
  Component,
  type OnInit,
  computed,
  effect,
  inject,
  input,
  model,
  signal,
  untracked,
} from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import { ModalService } from '@core/feedback/modal.service';
import { ClientAreaSettingsModel, TcDisplayPlace } from '@core/people/client-area-settings.model';
import { ClientAreaService } from '@core/people/client-area.service';
import { StorageService } from '@core/session/storage.service';
import { UserService } from '@core/session/user.service';
import { TcModal } from './tc-modal.component';

/** The settings about terms and conditions. */
interface TermsSettings {
  readonly terms_conditions_message?: string | null;
  readonly terms_conditions_options?: readonly string[] | string | null;
}

/**
 * A checkbox to accept the business's terms and conditions, e.g. when signing up. If the business doesn't ask for them
 * at this `place`, it is hidden and counts as ticked. Pass the `settings` if the page loads them anyway, or null until
 * then. Otherwise they are loaded here.
 */
@Component({
  selector: 'app-tc-control',
  template: `
    @if (isShown()) {
      <label>
        <input
          #box
          type="checkbox"
          [attr.aria-invalid]="isWrong() || null"
          [checked]="model()"
          (change)="model.set(box.checked)"
        />
        <span>I accept the</span>
      </label>
      <span class="terms">
        <button type="button" class="link" (click)="read()">Terms &amp; Conditions</button>
        <span class="required">*</span>
      </span>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      column-gap: 5px;
    }

    label {
      display: flex;
      align-items: center;
      gap: 12px;
      min-height: 44px;
      line-height: inherit;
    }

    button {
      min-height: 44px;
    }

    .terms {
      white-space: nowrap;
    }

    .required {
      margin-left: 4px;
      color: var(--danger);
    }

    :host(.wrong) label {
      color: var(--danger);
    }

    :host(.wrong) input {
      border: 2px solid var(--danger);
    }
  `,
  host: { '[class.wrong]': 'isWrong()' },
})
export class TcControl implements OnInit {
  readonly #clientArea = inject(ClientAreaService);
  readonly #modal = inject(ModalService);
  readonly #storage = inject(StorageService);
  readonly #users = inject(UserService);

  readonly model = model(false);
  /** One of `TcDisplayPlace`. */
  readonly place = input<string>(TcDisplayPlace.CLIENT_SIGNUP);
  /** The id of the business, if the user isn't signed in. */
  readonly ptId = input<string | null>('');
  readonly settings = input<TermsSettings | null>();
  /** Marks the box until it is ticked. */
  readonly hasError = input(false);

  readonly #loaded = signal<TermsSettings | null>(null);
  readonly #terms = computed(() => {
    const settings = this.settings() ?? this.#loaded();
    return settings && new ClientAreaSettingsModel(settings);
  });
  protected readonly isShown = computed(() =>
    Boolean(this.#terms()?.terms_conditions_options.includes(this.place())),
  );

  protected readonly isWrong = computed(() => this.hasError() && this.isShown() && !this.model());

  /** The terms to accept, "" if there are none, or null until loaded. */
  readonly #termsToAccept = computed(() => {
    const terms = this.#terms();
    return terms && (this.isShown() ? `Terms: ${terms.terms_conditions_message}` : '');
  });

  constructor() {
    // New terms have to be accepted again.
    effect(() => {
      const termsToAccept = this.#termsToAccept();
      if (termsToAccept !== null) untracked(() => this.model.set(!termsToAccept));
    });
  }

  async ngOnInit(): Promise<void> {
    if (this.settings() !== undefined) return;
    if (this.#storage.getToken()) {
      const reply = await lastValueFrom(this.#clientArea.getClientAreaSettings());
      this.#loaded.set(payloadOf<TermsSettings>(reply));
    } else if (this.ptId()) {
      const data = await lastValueFrom(this.#users.getSignupClientData(this.ptId() ?? ''));
      this.#loaded.set(data ?? null);
    }
  }

  protected read(): void {
    void this.#modal.openModal(TcModal, { message: this.#terms()?.terms_conditions_message });
  }
}
