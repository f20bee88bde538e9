import { Component, DestroyRef, computed, inject, input, model, signal } from '@angular/core';
import { MessageConstants } from '@core/constants/message.constants';
import { Choices } from '@core/data/choices';
import { WriteService } from '@core/data/write.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ToastService } from '@core/feedback/toast.service';
import { fields } from '@core/records/fields';
import { escapeText } from '@core/records/markup';
import { StorageService } from '@core/session/storage.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { environment } from '@environment';
import type { EzidebitForm } from '../client-gateway-settings';
import { BankEntryComponent } from '../entry/bank-entry.component';
import { CardEntryComponent } from '../entry/card-entry.component';
import {
  type PayMethod,
  expiredIn,
  firstErrors,
  isCard,
  missingInMethod,
  toSaveMethod,
} from '../entry/pay-method';
import { GatewayRequests } from '../gateway-requests';
import { TermComponent } from '../terms/term.component';
import { EzidebitService } from './ezidebit.service';

/** The fields for a client's payment method at Ezidebit. `onSave` sends them to Ezidebit, then to the service. */
@Component({
  selector: 'app-payment-gateway-ezidebit-controls-component',
  imports: [BankEntryComponent, CardEntryComponent, FORM, RetryComponent, TermComponent],
  templateUrl: './ezidebit-controls.component.html',
})
export class PaymentGatewayEzidebitControlsComponent {
  readonly #destroyed = inject(DestroyRef);
  readonly #ezidebit = inject(EzidebitService);
  readonly #gateway = inject(GatewayRequests);
  readonly #isClientApp = inject(StorageService).isClientApp();
  readonly #loader = inject(LoaderService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  readonly clientId = input.required<string>();
  readonly clientFirst = input('');
  readonly clientLast = input('');
  readonly isAdd = input(true);
  readonly settings = input.required<EzidebitForm>();
  readonly method = model.required<PayMethod>();

  protected readonly entry = fields(this.method);
  protected readonly isCard = computed(() => isCard(this.method()));
  protected readonly fees = computed(() =>
    this.isCard() ? this.settings().creditCardFees : this.settings().debitFees,
  );
  protected readonly isAccepted = signal(false);
  protected readonly agreementUrl = environment.EZIDEBIT_AGREEMENT_URL;
  readonly errors = new FieldErrors(() =>
    firstErrors(
      {
        ...missingInMethod(this.method()),
        isAccepted: !this.settings().agreementDate && !this.isAccepted(),
      },
      expiredIn(this.method()),
    ),
  );
  protected readonly script = new Choices('payment form', async () => {
    await this.#ezidebit.load();
    return [];
  });

  constructor() {
    void this.script.load();
  }

  /** Resolves to whether the payment method was stored. */
  async onSave(): Promise<boolean> {
    if (!this.errors.check()) return false;
    if (!this.script.isLoaded()) await this.#loader.during(this.script.load);
    if (!this.script.isLoaded()) {
      this.#toast.danger(`Unable to load the ${this.script.name}.`);
      return false;
    }
    // Keep what was entered at the time of the tap.
    const method = this.method();
    const reference = await this.#writes.runWrite({
      send: () => this.#gateway.getEzidebitRef(this.#isClientApp, this.clientId()),
      rule: ({ ezi_ref }) => Boolean(ezi_ref),
      refused: 'Unable to get Ezidebit reference, please contact support',
      ignoresServiceText: true,
    });
    return reference !== null && (await this.#submit(String(reference['ezi_ref']), method));
  }

  async #submit(reference: string, method: PayMethod): Promise<boolean> {
    try {
      await this.#loader.during(() => this.#ezidebit.submit(this.settings(), reference, method));
    } catch (error) {
      const reason = escapeText((error as Error).message);
      if (!this.#destroyed.destroyed) this.#toast.danger(reason || MessageConstants.CLIENT_ERROR_MESSAGE);
      return false;
    }
    // If the form is gone, another user may be signed in by the time Ezidebit replies.
    if (this.#destroyed.destroyed) return false;
    const details = { client_id: this.clientId(), ...toSaveMethod(method) };
    const save = isCard(method) ? this.#gateway.saveEziDebitCard : this.#gateway.saveEziDebitBankAccount;
    const saved = await this.#writes.runWrite({
      send: () => save(details, this.isAdd()),
      ok: 'Ezidebit payment details have been saved',
    });
    return saved !== null;
  }
}
