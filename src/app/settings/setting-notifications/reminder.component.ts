/*
 * Lets the user choose whether and when clients are reminded, for one channel and one subject. The
 * channel and subject together select four signals out of the shared settings, and the controls
 * write straight into them, so there is no output to listen to. The chosen mode decides which time
 * fields appear below the choices: none for never, one for a time before the event, and a day with
 * an hour otherwise.
 */
import { Component, type WritableSignal, computed, input } from '@angular/core';
import { NotificationSettingsModel as Settings } from '@core/people/notification-settings.model';
import type { Fields } from '@core/records/fields';
import { FORM } from '@core/ui/form';
import { TimeChoiceComponent } from './time-choice.component';

/**
 * Accompanies the day/time option only while isUnavailable is true.
 */
const PAYMENT_HELP =
  'This payment reminder notification is only available when you have either Stripe/GoCardless/Ezidebit<br/>payment integrations enabled';

type Channel = 'email' | 'sms';

/** When clients are reminded of an upcoming booking or payment. */
@Component({
  selector: 'app-reminder',
  imports: [FORM, TimeChoiceComponent],
  template: `
    @let when = fields();
    <p class="sentence">
      Send clients an {{ channel() === 'sms' ? 'SMS' : 'email' }} reminder for their
      <b>upcoming {{ about() }}</b>
    </p>
    <app-radio-choices
      [label]="'Reminder for an upcoming ' + about()"
      [options]="options()"
      [needs]="needs"
      [(value)]="when.mode"
    />
    <ng-template #needs let-mode>
      @if (mode !== never) {
        <p class="times">
          Set time
          @if (mode === beforeEvent) {
            <app-time-choice label="Time before it starts" [options]="hoursBefore" [(value)]="when.before" />
          } @else {
            <app-time-choice label="Days before" suffix=" before " [options]="days" [(value)]="when.days" />
            at
            <app-time-choice label="Hour" [options]="hours" [(value)]="when.hour" />
          }
        </p>
      }
    </ng-template>
  `,
  styleUrl: './sentence.css',
})
export class ReminderComponent {
  /**
   * Holds one writable signal per setting. Changing a control here changes the settings of whoever
   * passed them in.
   */
  readonly data = input.required<Fields<Settings>>();
  readonly channel = input.required<Channel>();
  readonly about = input.required<'booking' | 'payment'>();
  /** Whether the business has no payment provider that announces upcoming payments. */
  readonly isUnavailable = input(false);

  /**
   * Templates cannot reach static members of a class directly, so the constants are repeated as
   * fields.
   */
  protected readonly never = Settings.REMINDER_NEVER;
  protected readonly beforeEvent = Settings.REMINDER_BEFORE_EVENT_HOURS;
  protected readonly hoursBefore = Settings.TIME_BEFORE_EVENT_HOUR;
  protected readonly days = Settings.TIME_DAYS;
  protected readonly hours = Settings.TIME_HOURS;
  /**
   * Only bookings offer a time before the start. An unavailable day/time option stays in the list
   * but is disabled, and "Never" can be chosen in any case.
   */
  protected readonly options = computed(() => [
    ...(this.about() === 'booking'
      ? [{ key: Settings.REMINDER_BEFORE_EVENT_HOURS, title: 'Before the session/class starts' }]
      : []),
    {
      key: Settings.REMINDER_PRIOR_HOURS,
      title: 'Specific day/time',
      ...(this.isUnavailable() && { isDisabled: true, help: PAYMENT_HELP }),
    },
    { key: Settings.REMINDER_NEVER, title: 'Never' },
  ]);

  protected readonly fields = computed(() => {
    // The names are put together at run time, which the type of the settings cannot express. The
    // compiler therefore does not notice if a setting is renamed, and the signal would be
    // undefined.
    const all = this.data() as unknown as Readonly<Record<string, WritableSignal<string>>>;
    // For email and payment this gives 'email_upcoming_payment_', so the mode is read from
    // email_upcoming_payment_allow_radio. For a booking by SMS it is just 'sms_'. The "before"
    // signal is used only in the mode that payments do not offer.
    const name = `${this.channel()}_${this.about() === 'payment' ? 'upcoming_payment_' : ''}`;
    return {
      mode: all[`${name}allow_radio`],
      before: all[`${name}reminder_before_event_hours`],
      days: all[`${name}reminder_prior_hours_d`],
      hour: all[`${name}reminder_prior_hours_h`],
    };
  });
}
