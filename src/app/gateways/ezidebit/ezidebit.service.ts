import { Injectable } from '@angular/core';
import { environment } from '@environment';
import { loadScript } from '../load-script';
import type { EzidebitForm } from '../client-gateway-settings';
import { toSaveBankAccount } from '../entry/bank-details';
import { type PayMethod, isCard } from '../entry/pay-method';

/** The provider's script. It is given the ids of page elements, and reads their values when the button is clicked. */
interface EziDebit {
  init(publicKey: string, options: Readonly<Record<string, unknown>>, endPoint: string): void;
}

declare global {
  interface Window {
    eziDebit?: EziDebit;
  }
}

/** The script reports these errors for the tab that isn't selected. */
const IGNORED_ERRORS = [
  'You have not supplied bank account details',
  'You have not supplied credit card details',
];
const TIMEOUT = 60_000;

/** The details by the names that the provider's script uses. */
export function toProvider(method: PayMethod): Readonly<Record<string, string>> {
  const { name, number, expiryMonth, expiryYear } = method.card;
  if (isCard(method))
    return {
      nameOnCard: name,
      cardNumber: number,
      cardExpiryYear: expiryYear,
      cardExpiryMonth: String(Number(expiryMonth)),
    };
  const { bsb1, bsb2, accountName } = method.account;
  const { account_no } = toSaveBankAccount(method.layout, method.account);
  return { accountName, accountBSB: bsb1 + bsb2, accountNumber: account_no };
}

/** Sends cards and bank accounts from the phone to the provider, before the app's service stores them. */
@Injectable({ providedIn: 'root' })
export class EzidebitService {
  /** Loads the provider's script. Rejects on failure, and tries again on the next call. */
  async load(): Promise<EziDebit> {
    if (!window.eziDebit) await loadScript(environment.EZIDEBIT_SCRIPT_URL, 'ezidebit200-script');
    if (!window.eziDebit) throw new Error('The debit script has loaded without window.eziDebit');
    return window.eziDebit;
  }

  /**
   * Sends a payment method to the provider, for the customer with this reference. Rejects with the provider's error message,
   * or with an empty one if there was no reply. Later replies of the script are ignored.
   */
  async submit(
    { publicKey = '', endPoint = '' }: EzidebitForm,
    customerRef: string,
    method: PayMethod,
  ): Promise<void> {
    const script = await this.load();
    const form = new SubmittedForm(isCard(method) ? 'ezi-' : 'ezi-bank-', {
      ...toProvider(method),
      customerRef,
    });
    try {
      await form.submit((options) => script.init(publicKey, options, endPoint));
    } finally {
      form.clear();
    }
  }
}

/** The page elements that the script reads. Remove them after each attempt, as they contain card numbers. */
class SubmittedForm {
  readonly #form = document.createElement('form');
  readonly #ids: Readonly<Record<string, string>>;
  readonly #button: HTMLInputElement;

  constructor(
    private readonly prefix: string,
    values: Readonly<Record<string, string>>,
  ) {
    this.#form.id = `${prefix}submitEzidebitFormTmp`;
    this.#form.hidden = true;
    // Prevent the browser from submitting the form, which would leave the app.
    this.#form.onsubmit = () => false;
    const inputs = Object.entries(values).map(([name, value]) => [name, this.#add(name, 'hidden', value).id]);
    this.#ids = Object.fromEntries(inputs);
    this.#button = this.#add('submitEzidebitTmp', 'submit', '');
    document.body.append(this.#form);
  }

  async submit(bind: (options: Readonly<Record<string, unknown>>) => void): Promise<void> {
    let timeout = 0;
    const reply = new Promise<void>((submitCallback, reject) => {
      const submitError = (message: string) => {
        if (!IGNORED_ERRORS.includes(message)) reject(new Error(message));
      };
      timeout = window.setTimeout(() => reject(new Error('')), TIMEOUT);
      const options = {
        ...this.#ids,
        submitAction: 'ChangeCustomerPaymentInfo',
        submitButton: this.#button.id,
      };
      try {
        bind({ ...options, submitCallback, submitError });
        this.#button.click();
      } catch {
        reject(new Error(''));
      }
    });
    await reply.finally(() => clearTimeout(timeout));
  }

  clear(): void {
    for (const input of this.#form.querySelectorAll('input')) input.value = '';
    this.#form.remove();
  }

  #add(name: string, type: string, value: string): HTMLInputElement {
    const input = Object.assign(document.createElement('input'), { type, id: this.prefix + name, value });
    this.#form.append(input);
    return input;
  }
}
