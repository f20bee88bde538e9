/*
 * Shows a client's plans under date headings inside a list frame. The chosen tab and the loaded
 * list live in the `NutritionDays` object passed in as `days`, so the component keeps no state of
 * its own. The Past tab is fed from `list.found()` and starts at its end, while the other tab uses
 * `list.rows()`. Clicks change nothing here: they go out through `add` and `openPlan` for the
 * parent to handle.
 */
import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward, restaurantOutline } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { DayListComponent } from '@core/ui/day-list/day-list.component';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import type { NutritionPlanModel } from '../nutrition-plan.model';
import type { NutritionDays } from './nutrition-days';

// The template refers to these icons by name, so they must be registered before it is rendered.
addIcons({ chevronForward, restaurantOutline });

/** A client's nutrition plans, grouped by day. */
@Component({
  selector: 'app-nutrition-days',
  imports: [DayListComponent, IonIcon, ListFrameComponent, PlainDirective],
  template: `
    @let list = days().list;
    @let isPast = days().tab() === 'past';
    <app-list-frame
      skeleton="lines"
      picture="assets/img/client_nutritions_empty.svg"
      [list]="list"
      [text]="text()"
      [action]="action()"
      (add)="add.emit()"
    >
      <app-day-list
        headings="date"
        undated="-"
        [startsAtEnd]="isPast"
        [rows]="isPast ? list.found() : list.rows()"
        [dateOf]="dayOf"
      >
        <ng-template let-plan>
          <button type="button" class="row" (click)="openPlan.emit(plan)">
            <ion-icon class="sign" name="restaurant-outline" aria-hidden="true" />
            <span class="row-body"><span class="row-title" [plain]="plan.name"></span></span>
            <ion-icon class="row-icon" name="chevron-forward" aria-hidden="true" />
          </button>
        </ng-template>
      </app-day-list>
    </app-list-frame>
  `,
  styles: `
    :host {
      display: contents;
    }

    .row {
      --row-edge: 60px;
      min-height: 56px;
    }

    .sign {
      flex: none;
      width: 32px;
      color: var(--text-2);
      font-size: 22px;
    }
  `,
})
export class NutritionDaysComponent {
  readonly days = input.required<NutritionDays>();
  /** Shown if the tab is empty. */
  readonly text = input.required<string>();
  /** The text of the add button. Clients have no button. */
  readonly action = input('');
  /**
   * Carries no value, as the parent knows whose plans these are.
   */
  readonly add = output<void>();
  readonly openPlan = output<NutritionPlanModel>();

  /**
   * An arrow field, so that the template can hand it to the day list as a value. It passes the
   * date on as stored.
   */
  protected readonly dayOf = ({ assigned_date }: NutritionPlanModel) => assigned_date;
}
