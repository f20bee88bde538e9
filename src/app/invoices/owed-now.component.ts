/*
 * Tells in one sentence what a client owes or has in credit. An effect renews the report whenever
 * the client id changes, and the sentence is computed from the record that the report holds. Until
 * the report has loaded, the paragraph is there but hidden, and after a failure it is left out.
 */
import { Component, computed, effect, inject, input, untracked } from '@angular/core';
import { OneRecord } from '@core/data/one-record';
import { PlainDirective } from '@core/pipes/plain.directive';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { ClientReportService } from '@app/finances/client-report.service';

/** A client's current balance. Shown with an invoice, as some of its items may already be paid. */
@Component({
  selector: 'app-owed-now',
  imports: [PlainDirective, RetryComponent],
  template: `
    <app-retry [lists]="[report]" />
    @if (!report.hasFailed()) {
      <p class="form-note" role="status" [class.loading]="!report.isLoaded()" [plain]="text()"></p>
    }
  `,
  styles: `
    p {
      margin: 8px var(--side);
    }

    /* Keeps the place of the text, as the fields below it can already be tapped. */
    .loading {
      visibility: hidden;
    }
  `,
})
export class OwedNow {
  readonly #reports = inject(ClientReportService);
  readonly clientId = input.required<string>();
  readonly name = input.required<string>();

  protected readonly report = new OneRecord('amount owed', () => this.#reports.read(this.clientId()));
  /**
   * Credit comes first: an amountcredit of "5.00" gives "has 5.00 in credit", whatever isBalanced
   * says. Without a record the text says "nothing".
   */
  protected readonly text = computed(() => {
    const report = this.report.record();
    const balance = report?.amountcredit
      ? `has ${report.amountcredit} in credit`
      : `owes ${!report || report.isBalanced ? 'nothing' : report.amountdue} at the moment`;
    // Invoices can list bookings before that.
    return `${this.name()} ${balance}. Bookings are charged when you reconcile them.`;
  });

  constructor() {
    // Only clientId is tracked. Signals that renew reads must not be, or its own updates could run
    // the effect again.
    effect(() => {
      this.clientId();
      untracked(() => void this.report.renew());
    });
  }
}
