import { Component, type OnInit, computed, inject, input, linkedSignal } from '@angular/core';
import { OneRecord } from '@core/data/one-record';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { parse } from '@core/records/days';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import {
  PAUSE_BACKWARDS_MESSAGE,
  PAUSE_DATE_FORMAT,
  type PauseChoices,
  type PauseRange,
  TODAY,
  isPauseBackwards,
  initialRange,
} from '@core/ui/pause-range/pause-range';
import { PauseRangeComponent } from '@core/ui/pause-range/pause-range.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import type { RecurringPayment } from './recurring-payment';
import { RecurringPaymentService } from './recurring-payment.service';

addIcons({ informationCircleOutline });

/** Formatted dates by period id. */
type Dates = Readonly<Record<string, string>>;

const daysIn = (dates: Dates = {}) =>
  Object.entries(dates).map(([id, title]) => ({ id, title, day: parse(title, PAUSE_DATE_FORMAT) }));

/** Pauses a recurring payment, starting now or with a later period. */
@Component({
  selector: 'app-clients-pause-recurring-payments-component',
  imports: [
    IonIcon,
    ModalFrameComponent,
    PauseRangeComponent,
    PlainDirective,
    RetryComponent,
    SaveFooterComponent,
    SkeletonComponent,
  ],
  template: `
    <app-modal-frame [title]="title()">
      @if (pauseDurationStr(); as duration) {
        <p class="info danger">
          <ion-icon name="information-circle-outline" />
          <span>
            This recurring payment is already set to pause from {{ duration }} but you can over-ride it below
          </span>
        </p>
      }
      <p class="info">
        <ion-icon name="information-circle-outline" />
        <span>
          Are you sure you want to pause this recurring payment for <b [plain]="clientName()"></b>? No
          payments will be added while paused for <b [plain]="clientName()"></b>.<br />You can resume the
          recurring payment any time starting from the next period/cycle. If the number of payments is fixed,
          those that were paused are collected at the end.
        </span>
      </p>
      <app-retry [lists]="[days]" />
      @if (days.record(); as choices) {
        <app-pause-range [choices]="choices" [(range)]="range" />
      } @else if (!days.hasFailed()) {
        <app-skeleton kind="lines" [count]="1" />
      }
      <app-save-footer
        slot="foot"
        text="Pause"
        [disabled]="!!pauseDurationStr() && !days.record()"
        [save]="save"
      />
    </app-modal-frame>
  `,
})
export class ClientsPauseRecurringPaymentsComponent implements OnInit {
  readonly #recurring = inject(RecurringPaymentService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly dismissed: true; readonly isChanges: true }>();
  readonly item = input.required<RecurringPayment>();
  readonly client = input.required<ClientModel>();

  protected readonly clientName = computed(() => this.client().shownName);
  protected readonly pauseDurationStr = computed(() => this.item().pause_info_params?.modal_already_paused);
  protected readonly title = computed(() =>
    this.pauseDurationStr() ? 'Change the dates of the paused client service' : 'Pause recurring payment',
  );
  protected readonly days = new OneRecord('payment dates', async (): Promise<PauseChoices> => {
    const dates = payloadOf<{ periods_dates_from?: Dates; periods_dates_to?: Dates }>(
      await lastValueFrom(this.#recurring.getRecurringPeriods(this.item().id)),
    );
    const to = daysIn(dates.periods_dates_to);
    const from = [TODAY, ...daysIn(dates.periods_dates_from)];
    const set = this.pauseDurationStr() ?? '';
    return {
      from,
      to,
      isSet: Boolean(set),
      // Not in the list if the pause has already started.
      pauseFrom: from.find(({ title }) => set.startsWith(title))?.id ?? TODAY.id,
      pauseTo: (to.find(({ title }) => set.endsWith(title)) ?? to[0])?.id ?? '',
    };
  });
  protected readonly range = linkedSignal<PauseRange | null>(() => initialRange(this.days.record()));

  ngOnInit(): void {
    void this.days.load();
  }

  protected readonly save = async (): Promise<void> => {
    const [range, choices] = [this.range(), this.days.record()];
    if (range && choices && isPauseBackwards(choices, range)) {
      this.#toast.danger(PAUSE_BACKWARDS_MESSAGE);
      return;
    }
    const paused = await this.#writes.runWrite({
      send: () =>
        this.#recurring.pauseRecurringPayment(
          this.item().id,
          range !== null,
          range?.pauseFrom,
          range?.pauseTo,
        ),
      ok: 'Recurring payment has been paused successfully',
      refused: 'Unable to pause recurring payment',
      ignoresServiceText: true,
    });
    if (paused) await this.handle.dismiss({ dismissed: true, isChanges: true });
  };
}
