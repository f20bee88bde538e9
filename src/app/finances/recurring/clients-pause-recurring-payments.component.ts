import { Component, type OnInit, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { payloadOf } from '@core/data/read-reply';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import type { RecurringPayment } from '@core/people/client-recurring-payment';
import type { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { parse } from '@core/records/days';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';

addIcons({ informationCircleOutline });

const DEFAULT_TODAY_VALUE = 'today';
const PAUSE_DATE_FORMAT = 'dd MMMM, yyyy';

interface PauseDay {
  readonly id: string;
  readonly title: string;
  readonly isEnd: boolean;
}

/** Stops a recurring payment for a while: from now on, or between two of its periods. */
@Component({
  selector: 'app-clients-pause-recurring-payments-component',
  imports: [FORM, IonIcon, ModalFrameComponent, RetryComponent, SaveFooterComponent, SkeletonComponent],
  template: `
    <app-modal-frame [title]="title()">
      @if (pauseDurationStr(); as duration) {
        <p class="info danger">
          <ion-icon name="information-circle-outline" />
          <span>
            This recurring payment is already set to pause from
            {{ duration }} but you can over-ride it below
          </span>
        </p>
      }
      <p class="info">
        <ion-icon name="information-circle-outline" />
        <span>
          Are you sure you want to pause this recurring payment for
          <b [plain]="clientName()"></b>? No payments will be added while paused for
          <b [plain]="clientName()"></b>.<br />You can resume the recurring payment any time starting from the
          next period/cycle.
        </span>
      </p>
      <app-retry [lists]="[days]" />
      @if (!days.isLoaded() && !days.hasFailed()) {
        <app-skeleton kind="lines" [count]="1" />
      }
      @if (hasRange()) {
        <app-switch-field label="Set pause date range" [(isOn)]="isSetPauseRange" />
        @if (isSetPauseRange()) {
          <app-field label="Pause from" [isShort]="true" [isSelect]="true">
            <select [(ngModel)]="pauseFrom">
              @for (day of from(); track day.id) {
                <option [value]="day.id">{{ day.title }}</option>
              }
            </select>
          </app-field>
          <app-field label="Pause to" [isShort]="true" [isSelect]="true">
            <select [(ngModel)]="pauseTo">
              @for (day of to(); track day.id) {
                <option [value]="day.id">{{ day.title }}</option>
              }
            </select>
          </app-field>
        }
      }
      <app-save-footer slot="foot" text="Pause" [disabled]="!days.isLoaded()" [save]="save" />
    </app-modal-frame>
  `,
  styles: `
    .danger {
      color: var(--danger);
    }
  `,
})
export class ClientsPauseRecurringPaymentsComponent implements OnInit {
  readonly #clients = inject(ClientService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{
    readonly dismissed: true;
    readonly isChanges: true;
  }>();
  readonly item = input.required<RecurringPayment>();
  readonly client = input.required<ClientModel>();

  protected readonly clientName = computed(() => `${this.client().first} ${this.client().last}`);
  protected readonly pauseDurationStr = computed(() => this.item().pause_info_params?.modal_already_paused);
  protected readonly title = computed(() =>
    this.pauseDurationStr() ? 'Change the dates of the paused client service' : 'Pause recurring payment',
  );
  protected readonly days = new Choices('payment dates', async () => {
    const { periods_dates_from = {}, periods_dates_to = {} } = payloadOf<
      Partial<Record<'periods_dates_from' | 'periods_dates_to', Readonly<Record<string, string>>>>
    >(await lastValueFrom(this.#clients.getRecurringPeriods(this.item().id)));
    const daysOf = (dates: Readonly<Record<string, string>>, isEnd: boolean) =>
      Object.entries(dates).map(([id, title]): PauseDay => ({
        id,
        title,
        isEnd,
      }));
    return [...daysOf(periods_dates_from, false), ...daysOf(periods_dates_to, true)];
  });
  protected readonly from = computed(() => [
    { id: DEFAULT_TODAY_VALUE, title: 'Today' },
    ...this.days.rows().filter(({ isEnd }) => !isEnd),
  ]);
  protected readonly to = computed(() => this.days.rows().filter(({ isEnd }) => isEnd));
  protected readonly hasRange = computed(() => this.from().length > 1 && this.to().length > 1);
  protected readonly isSetPauseRange = signal(false);
  protected readonly pauseFrom = signal(DEFAULT_TODAY_VALUE);
  protected readonly pauseTo = linkedSignal(() => this.to()[0]?.id ?? '');

  ngOnInit(): void {
    void this.days.load();
  }

  protected readonly save = async (): Promise<void> => {
    const [from, to] = [this.pauseFrom(), this.pauseTo()];
    const isRange = this.hasRange() && this.isSetPauseRange();
    const dayOf = (days: readonly Pick<PauseDay, 'id' | 'title'>[], id: string) =>
      parse(days.find((day) => day.id === id)?.title, PAUSE_DATE_FORMAT);
    if (isRange && from !== DEFAULT_TODAY_VALUE && dayOf(this.to(), to) < dayOf(this.from(), from)) {
      this.#toast.danger('Pause to date must be greater than pause from date');
      return;
    }
    const paused = await this.#writes.runWrite({
      send: () => this.#clients.pauseRecurringPayment(this.item().id, isRange, from, to),
      ok: 'Recurring payment has been paused successfully',
      refused: 'Unable to pause recurring payment',
      isOwnText: true,
    });
    if (paused) await this.handle.dismiss({ dismissed: true, isChanges: true });
  };
}
