/*
 * Shows the reminders and notices sent by email, grouped into sections. The user's payment gateway
 * controls three things: whether payment reminders can be chosen, whether some notices appear at
 * all, and whether others can be changed. The list of trainers is narrowed to active ones, and
 * notices about a particular session also get an entry for whoever is assigned to it. Edits go
 * directly into the signals of the settings passed in.
 */
import { Component, computed, inject, input } from '@angular/core';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import type { NotificationSettingsModel } from '@core/people/notification-settings.model';
import { TrainerModel } from '@core/people/trainer.model';
import type { Fields } from '@core/records/fields';
import { StateService } from '@core/state/state.service';
import { NoticeComponent } from './notice.component';
import { BOOKING_NOTICES, OTHER_NOTICES, SERVICE_NOTICES } from './notices';
import { ReminderComponent } from './reminder.component';

/** Stands for the trainer of the session or class in question. */
const ASSIGNED = new TrainerModel({ id: '-1', first_name: "The 'Assigned Trainer'" });

const WITH_STRIPE: readonly string[] = [Gateway.STRIPE, Gateway.STRIPE_GOCARDLESS];
/**
 * Extends the Stripe list, so a gateway added there also allows payment reminders.
 */
const WITH_REMINDERS: readonly string[] = [...WITH_STRIPE, Gateway.EZIDEBIT, Gateway.GOCARDLESS];

/** The automatic emails, and their recipients. */
@Component({
  selector: 'app-setting-notification-email-reminders',
  imports: [NoticeComponent, ReminderComponent],
  template: `
    <section>
      <h2 class="heading staying">Upcoming Reminders</h2>
      <app-reminder channel="email" about="booking" [data]="data()" />
      <app-reminder
        channel="email"
        about="payment"
        [data]="data()"
        [isUnavailable]="isDisablePaymentReminders()"
      />
    </section>
    @for (section of sections(); track section.title) {
      <section>
        <h2 class="heading staying">{{ section.title }}</h2>
        @for (notice of section.notices; track notice.name) {
          <app-notice
            [notice]="notice"
            [data]="data()"
            [trainers]="notice.to === 'assigned' ? emailTrainerFormatted() : active()"
            [disabled]="notice.needsStripe === 'to change' && !isStripe()"
          />
        }
      </section>
    }
  `,
})
export class SettingNotificationEmailReminders {
  readonly #user = inject(StateService).globalState.user;

  readonly data = input.required<Fields<NotificationSettingsModel>>();
  readonly trainers = input<readonly TrainerModel[]>([]);

  /**
   * Deactivated trainers are not offered as recipients.
   */
  protected readonly active = computed(() => this.trainers().filter((trainer) => !trainer.is_deactivated));
  /**
   * The assigned trainer comes first, and is offered only by notices marked with "assigned" in the
   * template.
   */
  protected readonly emailTrainerFormatted = computed(() => [ASSIGNED, ...this.active()]);
  /**
   * Without a gateway this is '', which is in neither list: Stripe notices are then hidden or
   * disabled, and payment reminders are unavailable.
   */
  readonly #gateway = computed(() => this.#user().payment_gateway ?? '');
  protected readonly isStripe = computed(() => WITH_STRIPE.includes(this.#gateway()));
  protected readonly isDisablePaymentReminders = computed(() => !WITH_REMINDERS.includes(this.#gateway()));
  /**
   * A notice that needs Stripe "to show" is removed here. One that needs it "to change" stays in
   * the list, and the template disables it instead. Being computed, the sections follow a change
   * of the gateway.
   */
  protected readonly sections = computed(() => [
    { title: 'Services Notifications', notices: SERVICE_NOTICES },
    { title: 'Online bookings notifications', notices: BOOKING_NOTICES },
    {
      title: 'Other notifications',
      notices: OTHER_NOTICES.filter(({ needsStripe }) => needsStripe !== 'to show' || this.isStripe()),
    },
  ]);
}
