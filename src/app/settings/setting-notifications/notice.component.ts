/*
 * Draws one automatic notification as a switch with its options, all driven by a Notice
 * description. The `fields` computed turns the notification's name into the writable signals of
 * its settings, and the template binds inputs directly to them. Edits therefore land in the
 * parent's `data` at once, and no output is needed. The label is computed from the same signals,
 * so its number follows what is typed or selected.
 */
import { Component, type WritableSignal, computed, input } from '@angular/core';
import { NotificationSettingsModel } from '@core/people/notification-settings.model';
import type { TrainerModel } from '@core/people/trainer.model';
import type { Fields } from '@core/records/fields';
import { counted } from '@core/records/texts';
import { DigitMaskDirective } from '@core/ui/controls/digit-mask.directive';
import { FORM } from '@core/ui/form';
import type { Notice } from './notices';
import { TrainerSelectionControl } from './trainer-selection-control.component';

/**
 * The choices 1 to 365: index 0 gives 1 and index 364 gives 365. Zero is left out, as it counts as
 * no choice below.
 */
const DAYS = Array.from({ length: 365 }, (_, index) => index + 1);
const DEFAULT_DAYS = 30;

/** The switch of a notification. While it is on, its options show below. */
@Component({
  selector: 'app-notice',
  imports: [DigitMaskDirective, FORM, TrainerSelectionControl],
  template: `
    @let options = notice();
    @let settings = fields();
    <app-switch-field [isOn]="isOn()" [disabled]="disabled()" (isOnChange)="setSwitch($event)">
      <span slot="label" [innerHTML]="label() | safe"></span>
    </app-switch-field>
    @if (isOn()) {
      @if (options.count) {
        <app-field class="hanging" [label]="options.count" [isShort]="true">
          <input digitMask="0000" placeholder="0" [(ngModel)]="settings.value" />
        </app-field>
      }
      @if (options.hasDays) {
        <app-field class="hanging" label="Set time" [isShort]="true" [isSelect]="true">
          <select [(ngModel)]="settings.days">
            @for (day of days; track day) {
              <option [value]="day">{{ counted(day, 'day') }}</option>
            }
          </select>
        </app-field>
      }
      @if (options.to) {
        <app-trainer-selection-control
          class="hanging"
          [trainers]="trainers()"
          [(trainerIds)]="settings.trainer_ids"
        />
      }
      @if (options.expiry; as words) {
        <app-switch-field
          class="hanging"
          [label]="words.replace('#', settings.expiry_date())"
          [(isOn)]="settings.expiry_date_checkbox"
        />
        @if (settings.expiry_date_checkbox()) {
          <app-field class="hanging" label="Set time" [isShort]="true" [isSelect]="true">
            <select [(ngModel)]="settings.expiry_date">
              @for (option of expiryDays; track option.value) {
                <option [value]="option.value">{{ option.viewValue }}</option>
              }
            </select>
          </app-field>
        }
      }
    }
  `,
  styleUrl: '../../core/ui/line-below.css',
  styles: `
    /* No lines between the options of a notification. */
    :host ::ng-deep app-field::after {
      background: none;
    }
  `,
})
export class NoticeComponent {
  readonly notice = input.required<Notice>();
  /**
   * Holds the signals of all notifications, not just this one, and is shared with the parent that
   * passes it in.
   */
  readonly data = input.required<Fields<NotificationSettingsModel>>();
  /** The possible recipients. */
  readonly trainers = input<readonly TrainerModel[]>([]);
  /**
   * Applies to the switch alone; the options below it don't read this.
   */
  readonly disabled = input(false);

  /**
   * Templates can reach only members of the class, so the module's constants and functions are
   * repeated here.
   */
  protected readonly days = DAYS;
  protected readonly counted = counted;
  protected readonly expiryDays = NotificationSettingsModel.TIME_DAYS;
  /** The names of all its fields start with the name of the notification. */
  protected readonly fields = computed(() => {
    const { name } = this.notice();
    // Names put together at run time can't be checked against the model, hence the cast. The types
    // given below are promises that the compiler doesn't verify.
    const all = this.data() as unknown as Readonly<Record<string, WritableSignal<never>>>;
    return {
      isOn: all[name] as WritableSignal<boolean>,
      value: all[`${name}_value`] as WritableSignal<string | null>,
      days: all[`${name}_days`] as WritableSignal<number | null>,
      trainer_ids: all[`${name}_trainer_ids`] as WritableSignal<readonly string[]>,
      expiry_date: all[`${name}_expiry_date`] as WritableSignal<string>,
      expiry_date_checkbox: all[`${name}_expiry_date_checkbox`] as WritableSignal<boolean>,
    };
  });
  /**
   * The stored value isn't necessarily a boolean; null or undefined counts as off.
   */
  protected readonly isOn = computed(() => Boolean(this.fields().isOn()));
  protected readonly label = computed(() => {
    const { label, hasDays } = this.notice();
    const { days, value } = this.fields();
    // Days fall back to 30 when they are null or 0, while a value of 0 stays "0" and only null or
    // undefined leaves a gap. With "5", "Package has # credits remaining" becomes "Package has 5
    // credits remaining". Only the first "#" is replaced. value() is called for every notification
    // without days, even one without a number, so `data` must provide a signal for that name too.
    return label.replace('#', String((hasDays ? days() || DEFAULT_DAYS : value()) ?? ''));
  });

  /**
   * Switching off leaves the options as they are, so they show again unchanged when it is switched
   * back on.
   */
  protected setSwitch(isOn: boolean): void {
    const settings = this.fields();
    settings.isOn.set(isOn);
    // Without a number of days, the notification would never be sent.
    if (isOn && this.notice().hasDays && !settings.days()) settings.days.set(DEFAULT_DAYS);
  }
}
