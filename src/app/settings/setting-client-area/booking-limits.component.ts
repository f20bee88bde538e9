/*
 * Edits two limits for either classes or sessions: how shortly before the start clients can still
 * book, and how far into the future. Both kinds share one template, and `limits` maps its controls
 * to the fields of the chosen kind. Numbers and units are written straight to the shared record.
 * The switches go through `setSwitch`, which also fills or clears the fields that belong to them.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { FORM } from '@core/ui/form';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { AreaSection } from './area-section';

/**
 * The ids are strings because the unit is a text field in the form and has to equal an option's
 * value to be selected. "-1" is also the unit that `withSwitch` fills in when a horizon is
 * switched on, so it must remain in this list.
 */
const PERIODS = [
  { id: '-1', name: 'hours' },
  { id: '1', name: 'days' },
  { id: '7', name: 'weeks' },
  { id: '30', name: 'months' },
];

/** How late and how far ahead clients can book. */
@Component({
  selector: 'app-booking-limits',
  imports: [FORM, HelpTipDirective, IonIcon],
  template: `
    @let limit = limits();
    @let hours = limit.hours();
    <app-switch-field [isOn]="limit.hasNotice()" (isOnChange)="setSwitch(limit.notice, $event)">
      <span slot="label"
        >Restrict clients booking <b>within {{ hours || '' }} hours</b> of the {{ kind() }} start time</span
      >
    </app-switch-field>
    @if (limit.hasNotice()) {
      <app-field class="hanging" [label]="kind() === 'class' ? 'Time' : 'Set time'" [isShort]="true">
        <app-number-control suffix="hours" [min]="0" [(model)]="limit.hours" />
      </app-field>
    }
    <app-switch-field [isOn]="limit.hasHorizon()" (isOnChange)="setSwitch(limit.horizon, $event)">
      <span slot="label"
        >Restrict clients from <b>booking {{ plural() }} beyond</b></span
      >
    </app-switch-field>
    @if (limit.hasHorizon()) {
      <app-field class="hanging horizon" label="Time" [isShort]="true">
        <app-number-control label="How many" [min]="0" [(model)]="limit.count" />
        <span class="unit">
          <select aria-label="Unit" [(ngModel)]="limit.unit">
            @for (period of periods; track period.id) {
              <option [value]="period.id">{{ period.name }}</option>
            }
          </select>
          <ion-icon name="chevron-expand" />
        </span>
        <span>into the future</span>
        <ion-icon name="help-circle-outline" [helpTip]="help()" />
      </app-field>
    }
  `,
  styles: `
    :host {
      display: block;
    }

    .horizon {
      color: var(--text-2);
      font-size: 16px;
    }

    .unit {
      display: flex;
      align-items: center;
    }

    .horizon app-number-control {
      flex: none;
      color: var(--text);
    }

    select {
      flex: none;
      color: inherit;
    }

    ion-icon {
      flex: none;
      color: var(--icon);
      font-size: 18px;
    }

    ion-icon[name='help-circle-outline'] {
      padding: 13px;
      margin: -13px;
    }
  `,
})
export class BookingLimitsComponent extends AreaSection {
  /**
   * A required input can't be read before it is bound, so everything that depends on it is
   * computed lazily.
   */
  readonly kind = input.required<'class' | 'session'>();

  protected readonly periods = PERIODS;
  protected readonly plural = computed(() => (this.kind() === 'class' ? 'classes' : 'sessions'));
  protected readonly help = computed(
    () =>
      `Example - if set to 2 hours, clients won't be able to book into ${this.plural()} until 2 hours before the start time`,
  );
  /**
   * Holds the field signals themselves, not their values, so that the template can bind to them in
   * both directions. The switch names are literal types because `setSwitch` accepts only keys of
   * the form. For example, switching on the horizon for sessions with no unit stored calls
   * `setSwitch` with "hasSessionHorizon". That sets the unit to "-1" and keeps the count of 1 from
   * `toForm`, which reads as 1 hour.
   */
  protected readonly limits = computed(() =>
    this.kind() === 'class'
      ? {
          notice: 'hasClassNotice' as const,
          hasNotice: this.data.hasClassNotice,
          hours: this.data.restrict_booking_before_hours,
          horizon: 'hasClassHorizon' as const,
          hasHorizon: this.data.hasClassHorizon,
          count: this.data.restrict_clients_booking_period_count,
          unit: this.data.restrict_clients_booking_period,
        }
      : {
          notice: 'hasSessionNotice' as const,
          hasNotice: this.data.hasSessionNotice,
          hours: this.data.restrict_sessions_booking_before_hours,
          horizon: 'hasSessionHorizon' as const,
          hasHorizon: this.data.hasSessionHorizon,
          count: this.data.restrict_clients_sessions_booking_period_count,
          unit: this.data.restrict_clients_sessions_booking_period,
        },
  );
}
