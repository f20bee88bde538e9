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
    @if (text(); as text) {
      <p class="form-note" role="status" [plain]="text"></p>
    }
  `,
  styles: `
    p {
      margin: 8px var(--side);
    }
  `,
})
export class OwedNow {
  readonly #reports = inject(ClientReportService);
  readonly clientId = input.required<string>();
  readonly name = input.required<string>();

  protected readonly report = new OneRecord('amount owed', () => this.#reports.read(this.clientId()));
  protected readonly text = computed(() => {
    const report = this.report.isLoaded() && this.report.record();
    if (!report) return '';
    const { amountdue, amountcredit, isBalanced } = report;
    const balance = amountcredit
      ? `has ${amountcredit} in credit`
      : `owes ${isBalanced ? 'nothing' : amountdue} at the moment`;
    // Invoices can list bookings before that.
    return `${this.name()} ${balance}. Bookings are charged when you reconcile them.`;
  });

  constructor() {
    effect(() => {
      this.clientId();
      untracked(() => void this.report.renew());
    });
  }
}
