/*
 * Edits, confirms and stores the bank account of a mandate, or shows a stored one. The settings
 * drive the form: they prefill the account, choose its rows and reset the acceptance of the term.
 * A submission passes the field check, the bank lookup, the popup and the name check before it
 * writes, and ends with false if one of them fails. Because the lookup and the popup take time, it
 * works on a copy of the account and stops if the form was closed, the settings were replaced or a
 * newer submission began.
 */
import { Component, DestroyRef, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { PaymentGatewayConstants } from '@core/constants/payment-gateway.constants';
import { outcome } from '@core/data/outcome';
import type { ServerRecord } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { fields } from '@core/records/fields';
import { DigitMaskDirective } from '@core/ui/controls/digit-mask.directive';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import type { GocardlessSetting } from '../client-gateway-settings';
import { GatewayRequests } from '../gateway-requests';
import { TermComponent } from '../terms/term.component';
import {
  type AccountRow,
  type GocardlessAccount,
  NUMBER_PARTS,
  accountRows,
  isBecs,
  mandateStatus,
  missingInRows,
  newAccount,
  storedAccount,
  toBankLookup,
  toSave,
} from './gocardless-account';
import { PaymentMethodGocardlessConfirmationComponent } from './gocardless-confirmation.component';
import { GocardlessNoticesComponent } from './gocardless-notices.component';

addIcons({ informationCircleOutline });

/** The bank account of a mandate: a form that stores it, or just its details if `isOnlyView`. */
@Component({
  selector: 'app-payment-gateway-gocardless-controls-component',
  imports: [DigitMaskDirective, FORM, GocardlessNoticesComponent, HelpTipDirective, IonIcon, TermComponent],
  templateUrl: './gocardless-controls.component.html',
  styleUrls: ['../entry/number-parts.css', './gocardless-notes.css'],
  styles: `
    /* Keeps the star on the same line as a term of one paragraph. */
    app-term ::ng-deep p {
      display: inline;
    }
  `,
})
export class PaymentGatewayGocardlessControlsComponent {
  readonly #destroyed = inject(DestroyRef);
  readonly #gateway = inject(GatewayRequests);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  readonly clientId = input('');
  readonly settings = input.required<GocardlessSetting>();
  /** Whether to add a mandate, or else to replace the current one. */
  readonly isAdd = input(true);
  readonly isOnlyView = input(false);

  /**
   * New settings replace this and discard what was entered, so one client's numbers don't stay in
   * the form for the next.
   */
  protected readonly account = linkedSignal(() => newAccount(this.settings()));
  protected readonly entry = fields(this.account);
  protected readonly rows = computed(() => accountRows(this.settings()));
  protected readonly numberParts = NUMBER_PARTS;
  /**
   * False if a mandate is being replaced, so there is nothing to accept in that case.
   */
  protected readonly term = computed(() => this.isAdd() && this.settings().gocardless_term_label);
  /**
   * The source is named because the computation doesn't read it. Without it, acceptance would
   * carry over when the settings change.
   */
  protected readonly isAccepted = linkedSignal({ source: this.settings, computation: () => false });
  /**
   * True marks a problem. The keys are the account's parts, which isWrong looks up, plus the term,
   * which counts only if there is one.
   */
  protected readonly errors = new FieldErrors<string>(() => ({
    ...missingInRows(this.rows(), this.account()),
    term: Boolean(this.term()) && !this.isAccepted(),
  }));

  /**
   * Kept apart from the account being edited, since it adds the stored numbers, which the form
   * doesn't prefill.
   */
  readonly #stored = computed(() => storedAccount(this.settings()));
  /**
   * Without a status the title is empty.
   */
  protected readonly status = computed(() => mandateStatus(this.settings().gocardless_info?.mandate_status));
  protected readonly schemes = PaymentGatewayConstants.GOCARDLESS_SCHEME;
  protected readonly isBecs = isBecs;
  /**
   * The copy made by the latest submission. It is compared by identity, not by its values.
   */
  readonly #latest = signal<GocardlessAccount | null>(null);

  /** Asks the user to confirm the account, then stores it. Resolves to whether it was stored. */
  async onSubmit(): Promise<boolean> {
    if (!this.errors.check()) return false;
    // Keep what was entered at the time of the tap.
    const [settings, card] = [this.settings(), { ...this.account() }];
    // From here on, an earlier submission that is still waiting counts as outdated.
    this.#latest.set(card);
    // Two taps with equal values still differ, because each made its own copy. Edits to the fields
    // don't make a submission outdated: the copy is what gets confirmed and stored.
    const isOutdated = () =>
      this.#destroyed.destroyed || this.#latest() !== card || this.settings() !== settings;

    const bank = await this.#findBank(toBankLookup(settings.scheme, card));
    // An empty object passes, as it only means that the scheme has no lookup. Null means that the
    // request failed.
    if (!bank || isOutdated()) return false;
    const inputs = { settings, card, bankName: bank['bank_name'] as string | undefined };
    const answer = await this.#modal.openModal(
      PaymentMethodGocardlessConfirmationComponent,
      inputs,
      'modal-popup',
    );
    // The form may have changed or closed while the popup was open, so this has to be checked
    // again before anything is written.
    if (!answer || isOutdated()) return false;
    // A hidden name can't be corrected here.
    if (settings.show_account_holder_name && /[^a-z\d ]/i.test(card.accountHolderName ?? '')) {
      // Only the letters a to z in either case, digits and spaces pass. A hyphen or an ë ends the
      // submission here, after the popup but before the write.
      this.#toast.danger('The account holder name is incorrect');
      return false;
    }
    // Read once, so that the request and the success message agree even if the input changes
    // during the write.
    const isAdd = this.isAdd();
    const saved = await this.#writes.runWrite({
      send: () => this.#gateway.saveGocardlessCard(toSave(this.clientId(), settings.scheme, card), isAdd),
      ok: `Bank Account has been ${isAdd ? 'added' : 'replaced'} successfully`,
      refused: 'Unable to Add  Bank Account',
    });
    // Null is the one result that counts as not stored.
    return saved !== null;
  }

  /**
   * Joins the stored parts in the order of the row, so 062 and 104 give 062 – 104. A part that is
   * undefined becomes an empty text, not the word undefined.
   */
  protected valueOf({ parts }: AccountRow): string {
    return parts.map((part) => this.#stored()[part]).join(' – ');
  }

  /**
   * One wrong part marks the whole row, even if its other inputs are filled.
   */
  protected isWrong({ parts }: AccountRow): boolean {
    return parts.some((part) => this.errors.has(part));
  }

  /** Returns details of the bank, which may be empty, or null if the request failed. */
  async #findBank(request: ServerRecord | null): Promise<ServerRecord | null> {
    // Lets a submission go on without a bank name if its scheme has no lookup.
    if (!request) return {};
    try {
      // lastValueFrom rejects if the request fails or completes without a value, and the catch
      // below turns both into null.
      const load = () => lastValueFrom(this.#gateway.getGoCardlessBankName(request));
      const { ended, payload } = outcome(await this.#loader.during(load));
      // A reply can arrive and still be reported as ended, which stops the submission just as a
      // failed request does.
      return ended ? null : payload;
    } catch {
      // The user has already seen an error message.
      return null;
    }
  }
}
