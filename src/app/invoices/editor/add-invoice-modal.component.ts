/*
 * Edits a new or existing invoice in a form and saves it by way of a merge with the version that
 * the service holds. `edited` owns the form, and the accessors, computed values and handlers read
 * or change parts of it. The tax settings fill in the defaults of a new invoice, and the form has
 * an error until they are loaded or refused. Saving checks the errors, sends the form, emails an
 * existing invoice if needed and then closes with an `InvoiceSaved`. The client and the lines are
 * kept beside the invoice, and `asSent` joins them for saving.
 */
import { Component, ElementRef, type OnInit, computed, inject, input } from '@angular/core';
import { OneRecord } from '@core/data/one-record';
import { lastValueFrom } from 'rxjs';
import { MergeService, requireFound } from '@core/data/merge.service';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { AlertService } from '@core/feedback/alert.service';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { ClientFieldComponent } from '@core/people/client-field.component';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { type DateValue, toDateTime, toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { counted } from '@core/records/texts';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { FinancesService } from '@app/finances/finances.service';
import { type InvoiceLine, readLine, withLines } from '../invoice-line';
import { InvoiceModel } from '../invoice.model';
import { InvoiceService } from '../invoice.service';
import { InvoiceSettingsModel } from '../invoice-settings.model';
import { SelectInvoiceItemsModal } from '../items/select-invoice-items-modal.component';
import { OwedNow } from '../owed-now.component';
import { PreviewInvoiceModal } from '../preview-modal/preview-invoice-modal.component';
import { isSent } from '../mail-outcome';
import { toSheet } from '../preview-modal/invoice-sheet';
import {
  asSaved,
  defaultDueDate,
  defaultTax,
  errorsIn,
  isScheduled,
  issueDate,
  toPreview,
  toSave,
} from './invoice-form';
import { InvoiceLinesComponent } from './invoice-lines.component';

/** The saved invoice. The editor closes without one if nothing was saved. */
export interface InvoiceSaved {
  readonly role: 'added' | 'updated';
  /**
   * For a new invoice, this is the id that the service returned in `success`.
   */
  readonly id: string;
  /** As it was saved, with its new lines and total. */
  readonly invoice?: InvoiceModel;
}

interface InvoiceForm {
  readonly invoice: InvoiceModel;
  /** Without an id until a client is chosen. */
  readonly client: ClientModel;
  /**
   * These start as the invoice's `listitem`. From then on they are what is previewed and saved.
   */
  readonly lines: readonly InvoiceLine[];
  readonly isForCompany: boolean;
}

const toForm = (invoice: InvoiceModel, client?: ClientModel): InvoiceForm => ({
  invoice,
  // Until the client has loaded, show the name on the invoice.
  client: client ?? new ClientModel({ id: invoice.client_id, full_name: invoice.client_name }),
  lines: invoice.listitem.map(readLine),
  isForCompany: false,
});

/**
 * Choosing a client changes only `client`, so its id is copied into the invoice here. An invoice
 * sent or previewed without this step would carry the id of the previous client.
 */
const invoiceOf = ({ invoice, client }: InvoiceForm) =>
  new InvoiceModel({ ...invoice, client_id: client.id });
/**
 * The shape in which an invoice is saved. The opened, typed and current versions all go through
 * it, so that a difference between them is a change and not a matter of format.
 */
const asSent = (form: InvoiceForm) => toSave(invoiceOf(form), form.lines, form.isForCompany);

/** Adds or edits an invoice. */
@Component({
  selector: 'app-add-invoice-modal',
  imports: [
    FORM,
    ClientFieldComponent,
    InvoiceLinesComponent,
    ModalFrameComponent,
    OwedNow,
    RetryComponent,
    SaveFooterComponent,
  ],
  templateUrl: './add-invoice-modal.component.html',
  styleUrl: './add-invoice-modal.component.css',
})
export class AddInvoiceModal implements OnInit {
  readonly #alert = inject(AlertService);
  readonly #amounts = inject(TypedAmounts);
  readonly #clients = inject(ClientService);
  readonly #finances = inject(FinancesService);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #invoices = inject(InvoiceService);
  readonly #loader = inject(LoaderService);
  readonly #merges = inject(MergeService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);
  readonly handle = injectModal<InvoiceSaved>();

  readonly _invoice = input(new InvoiceModel());
  readonly client = input<ClientModel>();
  readonly allowSelectClient = input(false);

  protected readonly edited = new EditedForm('invoice', {
    opened: () => toForm(this._invoice(), this.client()),
    // A new invoice has no id, so it is known by its client: 'for/12' for client 12, or 'for/' if
    // the modal was opened without one.
    recordId: () => this._invoice().id ?? `for/${this.client()?.id ?? ''}`,
    isReady: () => this.isTaxKnown(),
    // The dates and tax of a new invoice come from the settings.
    comparedValues: (form) =>
      form.invoice.id ? asSent(form) : [form.invoice.note, form.invoice.reference, form.lines],
    save: () => this.save(),
  });
  /**
   * Accessors for the fields of the form. Setting one changes `edited.form`, from which the
   * preview and the saved invoice are built.
   */
  readonly #form = fields(this.edited.form);
  protected readonly invoice = fields(this.#form.invoice);
  protected readonly lines = this.#form.lines;
  protected readonly isForCompany = this.#form.isForCompany;
  protected readonly counted = counted;
  protected readonly isEdit = computed(() => Boolean(this._invoice().id));
  /** Null until a client is chosen. */
  protected readonly billed = computed(() => (this.#form.client().id ? this.#form.client() : null));

  protected readonly settings = new OneRecord('tax settings', async () => {
    const reply = await lastValueFrom(this.#invoices.getSettings());
    const settings = new InvoiceSettingsModel(payloadOf<object>(reply));
    // Done before the settings are returned, so that a new invoice has its tax and due date by the
    // time they count as loaded. An existing invoice keeps its own.
    if (!this.isEdit()) this.#applyDefaults(settings);
    return settings;
  });
  readonly #tax = this.settings.record;
  /** An invoice keeps its original tax rate, unless the user switches to the current one. */
  protected readonly rate = computed(() => {
    // Without the settings the result is undefined, even if the invoice has a rate. With 19 on the
    // invoice and 21 in the settings, it is 19.
    const current = this.#tax()?.tax_rate;
    return current === undefined ? undefined : Number(this.invoice.tax_rate() ?? current);
  });
  /** The current tax rate, if the invoice has a different one. */
  protected readonly newRate = computed(() => {
    const { include_tax, tax_rate } = this.#tax() ?? {};
    // Takes the rate as opened, not as edited, so the offer stays after the user has switched. An
    // invoice opened at 19 with a current rate of 21 gives 21. One without a rate counts as having
    // the current one.
    const original = Number(this._invoice().tax_rate ?? tax_rate);
    const isTaxed = include_tax && this.invoice.tax_deduct_type() !== InvoiceModel.TAX_DEDUCT_TYPE_NO_TAX;
    return isTaxed && original !== tax_rate ? tax_rate : undefined;
  });
  /** Users who aren't allowed to see the settings can choose the tax without them. */
  protected readonly isTaxKnown = computed(
    () => this.settings.isLoaded() || Boolean(this.settings.refusal()),
  );
  /** A business that charges no tax can't choose one for a new invoice. */
  protected readonly isTaxFixed = computed(
    () => !this.isTaxKnown() || (!this.isEdit() && this.#tax()?.include_tax === false),
  );
  protected readonly taxOptions = InvoiceModel.TAX_DEDUCT_TYPE_OPTIONS;

  protected readonly hasNoAddress = computed(() => {
    // Only an email known to be empty counts. It is undefined if no client is chosen, and that
    // isn't reported as a missing address.
    const { email } = this.billed() ?? {};
    return email === '' || email === null;
  });
  protected readonly mailOptions = InvoiceModel.OPTIONS_SEND_EMAIL;
  protected readonly isScheduled = computed(() => isScheduled(this.#form.invoice()));
  /**
   * `errorsIn` looks at the invoice alone, while the other checks need the client, the lines and
   * the settings. An entry of false means that there is no error.
   */
  protected readonly errors = new FieldErrors(() => ({
    ...errorsIn(this.#form.invoice()),
    client: !this.billed() && 'Please select a client',
    items: !this.lines().length && 'Please add an item.',
    tax: !this.isTaxKnown() && "The tax settings haven't loaded yet",
  }));

  #applyDefaults(settings: InvoiceSettingsModel): void {
    const { tax_deduct_type, due_date, date } = this.invoice;
    // During the first load `isTaxFixed` is true, so there is no choice of the user's to
    // overwrite.
    tax_deduct_type.set(defaultTax(settings));
    // Keep a date that the user chose while the settings were loading.
    if (due_date() === this._invoice().due_date) due_date.set(defaultDueDate(settings, date()));
  }

  ngOnInit(): void {
    void this.settings.load();
    const { client_id } = this._invoice();
    // Needed only if the opener passed no client. Until the reply comes, the form has the id and
    // name that `toForm` took from the invoice.
    if (!this.client() && client_id) void this.#findClient(client_id);
  }

  async #findClient(id: string): Promise<void> {
    // For a removed client, the invoice still has the name.
    const client = await this.#clients.getByIdAsync(id).catch(() => undefined);
    // The user may have chosen another client during the request, so the reply is used only if the
    // same one is still billed.
    if (client && this.billed()?.id === id) this.#form.client.set(client);
  }

  /**
   * A failure counts as having no former debtors, so it doesn't get in the way of choosing a
   * client.
   */
  protected readonly former = () => this.#finances.getFormerDebtors().catch(() => []);

  /** Removes the lines, as they belong to the previous client. */
  protected billTo(client: ClientModel | null | undefined): void {
    // Clearing the field sets a client without an id, which makes `billed` null.
    this.#form.client.set(client ?? new ClientModel());
    this.isForCompany.set(false);
    this.lines.set([]);
    // Has to come after the new client is set, because `hasNoAddress` looks at the billed client.
    if (this.hasNoAddress()) this.invoice.email_to_client.set(false);
  }

  protected async addItems(): Promise<void> {
    const client = this.billed();
    // Items are selected for a particular client, so without one there is nothing to open.
    if (!client) return;
    const inputs = { client, selectedInvoiceItems: this.lines() };
    const newLines = await this.#modal.openModal(SelectInvoiceItemsModal, inputs);
    if (newLines) this.lines.update((lines) => withLines(lines, newLines));
  }

  /** The due date of a new invoice follows, unless the user has chosen it. */
  protected setIssueDate(day: DateValue): void {
    const { date, due_date } = this.invoice;
    const settings = this.isEdit() ? null : this.#tax();
    // Compared before `date` changes, because the default depends on the old issue date. If the
    // default were 14 days, an invoice of 1 March due on 15 March would move to 17 March when
    // issued on 3 March, but a due date of 20 March would stay. For an existing invoice `settings`
    // is null, so its due date never follows.
    const follows = settings && toDay(due_date()) === defaultDueDate(settings, date());
    date.set(issueDate(day, this.edited.opened().invoice.date));
    if (follows) due_date.set(defaultDueDate(settings, date()));
  }

  protected setMailOption(option: string): void {
    this.invoice.email_option.set(option);
    // The option must be set first, since `isScheduled` is computed from the form.
    if (this.isScheduled()) this.invoice.scheduletime.set(toDateTime());
  }

  protected async preview(): Promise<void> {
    // Nothing is requested while an amount typed in this modal isn't valid. The preview is built
    // from the form, so the invoice needn't be saved first.
    if (!this.#amounts.areValid(this.#element)) return;
    const request = toPreview(invoiceOf(this.edited.form()), this.lines(), this.isForCompany());
    const data = await this.#loader.duringVisit(() =>
      lastValueFrom(this.#invoices.getInvoicePreview(request)),
    );
    await this.#modal.openModal(PreviewInvoiceModal, { data: toSheet(data), client: this.billed() });
  }

  /**
   * The editor stays open if a check fails or nothing was saved. An email goes out after the save,
   * so that it has the new version, and the editor closes after that.
   */
  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    const saved = await this.#send();
    if (!saved) return;
    const { id = '' } = this._invoice();
    const change: InvoiceSaved = id
      ? { role: 'updated', id, invoice: asSaved(invoiceOf(this.edited.form()), this.lines()) }
      : { role: 'added', id: String(saved['success']) };
    // The question is skipped if the user has already chosen to email the invoice now.
    if (id && (this.#isMailedNow() || (await this.#shouldEmailAgain()))) await this.#mail(id);
    await this.handle.dismiss(change, change.role);
  };

  /**
   * Resolves to the service's reply, or to null if nothing was saved. For an existing invoice the
   * merge gets the version as opened, as typed and as the service holds it now. A new one has no
   * stored version, so `read` is false.
   */
  async #send(): Promise<ServerRecord | null> {
    const saved = await this.#merges.save({
      form: this.edited,
      adds: this.isEdit() ? undefined : `invoice for ${this.billed()?.shownName}`,
      rule: this.isEdit() ? 'result' : 'success',
      ok: this.#doneText(),
      opened: asSent(this.edited.opened()),
      typed: asSent(this.edited.form()),
      read:
        this.isEdit() &&
        (async () => {
          const row = await lastValueFrom(this.#invoices.getInvoice(this._invoice()));
          return asSent(toForm(new InvoiceModel(requireFound(row, 'invoice'))));
        }),
      // The answers are spread last, so a field such as `bill_again` is added to the invoice or
      // replaces its value.
      send: (invoice, answers) => this.#invoices.saveInvoice({ ...invoice, ...answers }),
      // If the reply says that items were already invoiced, its own error text becomes the
      // question. Other replies give null and ask nothing.
      questionIn: ({ already_invoiced, error }) =>
        already_invoiced
          ? {
              header: 'Bill again?',
              message: String(error),
              yes: 'Bill again',
              no: 'Cancel',
              yesFields: { bill_again: 1 },
            }
          : null,
      names: { invoice_charges: 'Items', message: 'Notes', tax_deduct_type: 'Tax', tax_rate: 'Tax rate' },
    });
    return saved && saved.payload;
  }

  #doneText(): string {
    if (!this.isEdit()) return 'New invoice has been created';
    return `${UPDATED}${this.isScheduled() ? '. Email scheduled' : ''}`;
  }

  #isMailedNow(): boolean {
    return this.invoice.email_to_client() && !this.isScheduled();
  }

  /** Asks whether to email a changed invoice again if the client has an earlier version. */
  async #shouldEmailAgain(): Promise<boolean> {
    const opened = this._invoice();
    const isMailed = opened.is_sent_mail || opened.email_status === InvoiceModel.OUTDATED;
    // Sets the email choices and `isForCompany` to the same values on both sides, so that changing
    // only those doesn't count as new content. Comparing as text relies on `asSent` giving the
    // fields in the same order each time.
    const contentOf = (form: InvoiceForm) => {
      const unmailed = { email_to_client: false, email_option: InvoiceModel.SEND_EMAIL_NOW };
      const invoice = new InvoiceModel({ ...form.invoice, ...unmailed });
      return JSON.stringify(asSent({ ...form, invoice, isForCompany: false }));
    };
    // The opened invoice needs no loaded client here, because only the client's id reaches the
    // compared text.
    const isSame = contentOf(toForm(opened)) === contentOf(this.edited.form());
    if (!isMailed || isSame || this.isScheduled()) return false;
    const answer = await this.#alert.ask({
      header: 'Email it again?',
      message: 'The client still has the previous version of this invoice.',
      yes: 'Email',
      no: 'Not now',
    });
    // Any other answer, or none, means that no email is sent.
    return answer === 'yes';
  }

  /** Only for existing invoices: the service emails new ones itself. */
  async #mail(id: string): Promise<void> {
    await this.#writes.runWrite({
      send: () => this.#invoices.sendEmail(id),
      sends: `email with invoice #${id}`,
      rule: isSent,
      ok: `${UPDATED}. Email sent`,
      refused: 'Unable to email invoice',
      ignoresServiceText: true,
    });
  }
}

/**
 * Can stand below the class, because the methods read it only when they run, after the module has
 * loaded.
 */
const UPDATED = 'Invoice has been updated';
