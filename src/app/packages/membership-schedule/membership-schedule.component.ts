/*
 * Shows how many classes or sessions a client's membership gives in each period and, for an active
 * membership, lets the user change that number. Opening it loads the payment periods and the
 * credit schedule together, and `shown` turns both into rows, a rollover note and a warning about
 * skipped payments. The switch and the number start from the membership and are edited locally.
 * Saving merges the number with the latest stored one and closes the window with a result, so that
 * the opener knows about the change.
 */
import { Component, type OnInit, computed, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { MergeService } from '@core/data/merge.service';
import { OneRecord } from '@core/data/one-record';
import { payloadOf, rowsOf } from '@core/data/read-reply';
import { injectModal } from '@core/feedback/modal.service';
import { toBoolean } from '@core/records/base-model-helpers';
import { format } from '@core/records/days';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { EventConstants } from '@app/events/event.constants';
import type { ClientMembershipModel } from '../client-membership.model';
import { MembershipPeriodModel, MembershipRenewPeriodModel } from '../membership-period.model';
import { isWithoutCredits } from '../membership-periods';
import { MembershipService } from '../membership.service';

addIcons({ informationCircleOutline });

/**
 * The parts of the reply that are used here. Both may be missing, so `shown` supplies defaults,
 * and the flag is converted there because its type isn't certain.
 */
interface Schedule {
  readonly is_unlimited_period?: unknown;
  readonly renew_periods?: readonly object[];
}

/**
 * The sessions or classes that a client's membership gives in each period, and the bookings that used them.
 */
@Component({
  selector: 'app-membership-schedule-component',
  imports: [FORM, IonIcon, ModalFrameComponent, RetryComponent, SaveFooterComponent, SkeletonComponent],
  template: `
    <app-modal-frame title="Membership schedule">
      @if (isActive()) {
        <app-switch-field [label]="'Unlimited ' + mode()" [(isOn)]="isUnlimited" />
        <app-field [label]="'Number of ' + mode()" [isShort]="true" [hasError]="errors.has('count')">
          @if (isUnlimited()) {
            Unlimited per {{ period() }}
          } @else {
            <app-number-control [min]="0" [suffix]="'per ' + period()" [(model)]="count" />
          }
        </app-field>
      }
      <app-retry [lists]="[schedule]" />
      @if (!schedule.isLoaded() && !schedule.hasFailed()) {
        <app-skeleton kind="lines" [count]="6" />
      }
      @for (row of shown().rows; track $index) {
        <div class="row plain" [class.skipped]="row.isSkipped">
          <div class="row-body">
            <div class="row-title">{{ row.text }}</div>
            @if (row.period.used_events_f) {
              <div class="row-text" [innerHTML]="row.period.used_events_f | safe"></div>
            }
          </div>
          <span class="credits">
            @if (row.period.is_unlimited) {
              unlimited
            } @else {
              {{ row.period.left_credits }} left from {{ row.period.available_credits }}
            }
          </span>
        </div>
      }
      @if (shown().rollsOver) {
        <p class="info">
          <ion-icon name="information-circle-outline" />
          <span>
            Only showing a few first periods. This membership will automatically rollover unless you manually
            cancel it.
          </span>
        </p>
      }
      @if (shown().warning) {
        <p class="info danger">
          <ion-icon name="information-circle-outline" />
          <span>{{ shown().warning }}</span>
        </p>
      }
      @if (isActive()) {
        <app-save-footer slot="foot" [save]="save" />
      }
    </app-modal-frame>
  `,
  styles: `
    /* With large text, the credits get their own line below the period. */
    .row {
      flex-wrap: wrap;
    }

    .row-body {
      min-width: min-content;
    }

    .row-title {
      white-space: nowrap;
    }

    .skipped {
      color: var(--text-2);
      text-decoration: line-through;
    }

    .credits {
      flex: none;
      margin-left: auto;
      font-size: 15px;
    }
  `,
})
export class MembershipScheduleComponent implements OnInit {
  readonly #memberships = inject(MembershipService);
  readonly #merges = inject(MergeService);

  readonly handle = injectModal<{ readonly dismissed: true; readonly isChanges: true }>();
  readonly membership = input.required<ClientMembershipModel>();
  readonly isClass = input(false);
  /** Credits can only be changed if the membership is active. */
  readonly isActive = input(false);

  /**
   * Used inside labels and messages, which is why it is plural and in lower case.
   */
  protected readonly mode = computed(() => (this.isClass() ? 'classes' : 'sessions'));
  protected readonly period = computed(() =>
    (this.isClass() ? this.membership().classPeriodStr : this.membership().sessionPeriodStr).toLowerCase(),
  );
  /**
   * Picks the count that this window is about. The initial value, the opened state and the latest
   * state all use it, so they can't mix classes with sessions.
   */
  readonly #creditsOf = ({ count_classes, count_sessions }: ClientMembershipModel) =>
    this.isClass() ? count_classes : count_sessions;
  /**
   * Follows the membership until the user flips the switch, and starts again if the membership or
   * the kind of credits changes.
   */
  protected readonly isUnlimited = linkedSignal(() =>
    this.isClass() ? this.membership().classUnlimited : this.membership().sessionUnlimited,
  );
  /**
   * A negative stored count is shown as 0: -3 becomes 0 and 8 stays 8. The type is wide because
   * the number control may write text or an empty value back.
   */
  protected readonly count = linkedSignal<number | string | null | undefined>(() =>
    Math.max(0, this.#creditsOf(this.membership())),
  );
  /**
   * With the switch on, the count isn't checked. Otherwise null and undefined count as 0, so an
   * emptied field gives the error, and so does 0, although the control accepts it as its minimum.
   */
  protected readonly errors = new FieldErrors(() => ({
    count:
      !this.isUnlimited() &&
      Number(this.count() ?? 0) < 1 &&
      `You can't set number of ${this.mode()} less than 1`,
  }));

  /** Skipping payments can remove credits, so nothing is shown until both have loaded. */
  protected readonly schedule = new OneRecord('membership schedule', async () => {
    const { id } = this.membership();
    // Both requests run at the same time. If either fails, the whole load fails, so the rows can't
    // appear without the skipped periods that strike some of them out.
    const [periods, schedule] = await Promise.all([
      lastValueFrom(this.#memberships.getPaymentPeriods(id)),
      lastValueFrom(this.#memberships.getScheduleData(id, this.isClass())),
    ]);
    // Keeps periods that lose their credits in either way: by skipping the credits or by being
    // skipped as a whole.
    const skipped = rowsOf(periods)
      .map((row) => new MembershipPeriodModel(row))
      .filter(({ skip_credits, is_skipped_period }) => skip_credits || is_skipped_period);
    return { skipped, ...payloadOf<Schedule>(schedule) };
  });
  /**
   * Before the first load the record is undefined. The defaults then give no rows, no note and no
   * warning, so the template needs no checks of its own.
   */
  protected readonly shown = computed(() => {
    const { skipped = [], renew_periods = [], is_unlimited_period } = this.schedule.record() ?? {};
    const rangeOf = (pattern: string, ...days: readonly string[]) =>
      days.map((day) => format(pattern, day)).join(' - ');
    // The warning gives the year with both days, while the rows below give just day and month, as
    // in "01 Mar - 31 Mar".
    const days = skipped.map((period) => rangeOf('dd MMM, yyyy', period.period_start, period.period_end));
    return {
      rollsOver: toBoolean(is_unlimited_period),
      warning:
        days.length > 0 &&
        `Membership credits are unavailable for further skipped payment periods: ${days.join(', ')}`,
      rows: renew_periods.map((record) => {
        // The model is built from the raw record first, because both the text and the comparison
        // with skipped periods read its fields.
        const period = new MembershipRenewPeriodModel(record);
        const text = rangeOf('dd MMM', period.renew_period_from, period.renew_period_to);
        // Credit periods and payment periods come from separate lists, so a row has to be compared
        // with the skipped payments to know whether it lost its credits.
        return { period, text, isSkipped: isWithoutCredits(period, skipped) };
      }),
    };
  });

  /**
   * The load reads the required `membership` input, which is set by now but would throw in the
   * constructor. The promise isn't awaited, and the template shows a failure through the retry
   * element.
   */
  ngOnInit(): void {
    void this.schedule.load();
  }

  /**
   * An arrow function, because the template passes it to the footer as a value and it would
   * otherwise lose `this`.
   */
  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    // Unlimited is stored as a special value of the same count, so a number left in the hidden
    // field is ignored. A count typed as the text "12" is sent as the number 12.
    const credits = this.isUnlimited() ? EventConstants.UNLIMITED_VALUE : Number(this.count());
    // Read once, so the comparison, the fresh read and the request all concern the same
    // membership, even if the input changes while waiting.
    const membership = this.membership();
    // The opened state uses the stored count, not the one raised to 0 for display, so it matches
    // what the server held.
    const saved = await this.#merges.save({
      opened: { credits: this.#creditsOf(membership) },
      typed: { credits },
      read: async () => ({ credits: this.#creditsOf(await this.#memberships.getLatest(membership)) }),
      // Sends the credits that the merge hands back, not the local value, since the merge decides
      // what is to be stored.
      send: (changed) => this.#memberships.saveCredits(membership.id, changed.credits, this.isClass()),
      names: { credits: `Number of ${this.mode()}` },
      ok: 'Membership Credit has been updated',
      refused: 'Unable to change credit',
      ignoresServiceText: true,
    });
    // If the merge wasn't saved, the window stays open and the typed number is kept.
    if (saved) await this.handle.dismiss({ dismissed: true, isChanges: true });
  };
}
