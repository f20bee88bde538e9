import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import type { PlanCategory, PlansByCategory } from '../plans-by-category';

// Registers the icon once, when the module loads. The template then finds it by its dashed name,
// `chevron-forward`.
addIcons({ chevronForward });

/** The categories of plans, with the number of selected plans in each. */
@Component({
  selector: 'app-plan-categories',
  imports: [IonIcon, ListFrameComponent, PlainDirective],
  template: `
    <app-list-frame [list]="categories()" skeleton="line">
      @for (category of categories().rows(); track category.id) {
        <button type="button" class="row plain" (click)="choose.emit(category)">
          <span class="row-body">
            <span class="row-title" [plain]="category.name"></span>
            @if (category.selected(); as count) {
              <span class="row-text">Selected workouts: {{ count }}</span>
            }
          </span>
          <ion-icon class="row-icon" name="chevron-forward" />
        </button>
      }
    </app-list-frame>
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class PlanCategoriesComponent {
  /**
   * The list itself, not its rows, as the frame also needs its loading and failure state.
   */
  readonly categories = input.required<PlansByCategory>();
  readonly choose = output<PlanCategory>();
}
