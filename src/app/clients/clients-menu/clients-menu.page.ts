import { Component, inject, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  barbellOutline,
  chevronForward,
  clipboardOutline,
  nutritionOutline,
  peopleOutline,
} from 'ionicons/icons';
import { BusinessService } from '@core/people/business.service';
import { TrainerModel } from '@core/people/trainer.model';
import { BasePage } from '@core/shell/base-page';
import { HeaderComponent } from '@core/ui/header/header.component';
import { NavService } from '@core/utilities/nav.service';

addIcons({ barbellOutline, chevronForward, clipboardOutline, nutritionOutline, peopleOutline });

/** The way to the business's clients, and to what they train and eat by. */
@Component({
  selector: 'app-clients-menu',
  imports: [HeaderComponent, IonContent, IonIcon],
  template: `
    <app-header-component title="Clients" />
    <ion-content>
      <div class="rows">
        @for (entry of entries; track entry.route) {
          @if (entry.isShown) {
            <button type="button" class="row menu" (click)="open(entry.route)">
              <span class="tile"><ion-icon [name]="entry.icon" aria-hidden="true" /></span>
              <span class="row-body"
                ><span class="row-title">{{ entry.label }}</span></span
              >
              <ion-icon class="row-sign" name="chevron-forward" aria-hidden="true" />
            </button>
          }
        }
      </div>
    </ion-content>
  `,
})
export default class ClientsMenuPage extends BasePage {
  readonly #nav = inject(NavService);
  readonly #mayManage = inject(BusinessService).trainerAllowed(TrainerModel.CLIENTS_PERMISSION);
  protected readonly header = viewChild.required(HeaderComponent);

  protected readonly entries = [
    {
      label: 'Client Management',
      icon: 'people-outline',
      route: '/clients-list',
      isShown: this.#mayManage,
    },
    {
      label: 'Assessments',
      icon: 'clipboard-outline',
      route: '/client-assessments',
      isShown: this.#mayManage,
    },
    { label: 'Workout Planner', icon: 'barbell-outline', route: '/workout-planner', isShown: true },
    { label: 'Nutrition Planner', icon: 'nutrition-outline', route: '/nutrition-planner', isShown: true },
  ];

  ngOnEnter(): void {
    void this.header().checkUnreadExpired();
  }

  protected open(route: string): void {
    void this.#nav.navigateForward(route);
  }
}
