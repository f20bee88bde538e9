import { Injectable } from '@angular/core';
import { environment } from '@environment';
import { loadScript } from '../load-script';
import type { EzidebitForm } from '../client-gateway-settings';
import { toSaveBankAccount } from '../entry/bank-details';
import { type PayMethod, isCard } from '../entry/pay-method';

/** The provider's script. It takes the ids of page elements, and reads them when the button is clicked. */
interface EziDebit {
  init(publicKey: string, options: Readonly<Record<string, unknown>>, endPoint: string): void;
}

declare global {
  interface Window {
    eziDebit?: EziDebit;
  }
}

/** The script says so of the form that isn't being used. */
const NOT_MEANT = ['You have not supplied bank account details', 'You have not supplied credit card details'];
const PATIENCE = 60_000;

/** What the provider's script is given, by its own names. */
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

/** The provider takes cards and accounts from the phone itself, before the business's service hears of them. */
@Injectable({ providedIn: 'root' })
export class EzidebitService {
  /** Rejects when the provider's script doesn't come; the next call asks for it again. */
  async load(): Promise<EziDebit> {
    if (!window.eziDebit) await loadScript(environment.EZIDEBIT_SCRIPT_URL, 'ezidebit200-script');
    if (!window.eziDebit) throw new Error('The debit script has brought nothing');
    return window.eziDebit;
  }

  /**
   * Hands a way to pay to the provider, for the customer of that reference. Resolves once it was taken, else rejects with
   * the provider's reason, which is empty when there was no answer. What the script says after that counts for nothing.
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

/** The page elements that the script reads. They last as long as one attempt, and so do the numbers in them. */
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
    // Sent by the browser itself it would replace the page.
    this.#form.onsubmit = () => false;
    const inputs = Object.entries(values).map(([name, value]) => [name, this.#add(name, 'hidden', value).id]);
    this.#ids = Object.fromEntries(inputs);
    this.#button = this.#add('submitEzidebitTmp', 'submit', '');
    document.body.append(this.#form);
  }

  async submit(bind: (options: Readonly<Record<string, unknown>>) => void): Promise<void> {
    let patience = 0;
    const answer = new Promise<void>((submitCallback, refuse) => {
      const submitError = (message: string) => {
        if (!NOT_MEANT.includes(message)) refuse(new Error(message));
      };
      patience = window.setTimeout(() => refuse(new Error('')), PATIENCE);
      const options = {
        ...this.#ids,
        submitAction: 'ChangeCustomerPaymentInfo',
        submitButton: this.#button.id,
      };
      try {
        bind({ ...options, submitCallback, submitError });
        this.#button.click();
      } catch {
        refuse(new Error(''));
      }
    });
    await answer.finally(() => clearTimeout(patience));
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
