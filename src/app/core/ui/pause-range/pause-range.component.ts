import { Component, input, model } from '@angular/core';
import { FORM } from '../form';
import type { PauseChoices, PauseRange } from './pause-range';

/**
 * The form rows to pause a payment between two dates. The range is null until the user turns it on. The rows are hidden
 * if there is no choice of dates.
 */
@Component({
  selector: 'app-pause-range',
  imports: [FORM],
  template: `
    @if (choices().isSet || (choices().from.length > 1 && choices().to.length > 1)) {
      <app-switch-field
        label="Set pause date range"
        [isOn]="range() !== null"
        (isOnChange)="range.set($event ? choices() : null)"
      />
      @if (range(); as chosen) {
        <app-field label="Pause from" [isShort]="true" [isSelect]="true">
          <select
            [ngModel]="chosen.pauseFrom"
            (ngModelChange)="range.set({ pauseFrom: $event, pauseTo: chosen.pauseTo })"
          >
            @for (day of choices().from; track day.id) {
              <option [value]="day.id">{{ day.title }}</option>
            }
          </select>
        </app-field>
        <app-field label="Pause to" [isShort]="true" [isSelect]="true">
          <select
            [ngModel]="chosen.pauseTo"
            (ngModelChange)="range.set({ pauseFrom: chosen.pauseFrom, pauseTo: $event })"
          >
            @for (day of choices().to; track day.id) {
              <option [value]="day.id">{{ day.title }}</option>
            }
          </select>
        </app-field>
      }
    }
  `,
})
export class PauseRangeComponent {
  readonly choices = input.required<PauseChoices>();
  readonly range = model<PauseRange | null>(null);
}
