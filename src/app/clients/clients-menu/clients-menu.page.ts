import { Component, inject, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { addIcons } from 'ionicons';
import { barbellOutline, clipboardOutline, nutritionOutline, peopleOutline } from 'ionicons/icons';
import { BusinessService } from '@core/people/business.service';
import { ClientService } from '@core/people/client.service';
import { TrainerModel } from '@core/people/trainer.model';
import { BasePage } from '@core/page/base-page';
import { HeaderComponent } from '@core/ui/header/header.component';
import { type MenuEntry, MenuListComponent } from '@core/ui/menu-list/menu-list.component';
import { NavService } from '@core/utilities/nav.service';

addIcons({ barbellOutline, clipboardOutline, nutritionOutline, peopleOutline });

/** The way to the business's clients, and to what they train and eat by. */
@Component({
  selector: 'app-clients-menu',
  imports: [HeaderComponent, IonContent, MenuListComponent],
  template: `
    <app-header-component title="Clients" />
    <ion-content><app-menu-list [entries]="entries" /></ion-content>
  `,
})
export default class ClientsMenuPage extends BasePage {
  readonly #nav = inject(NavService);
  readonly #clients = inject(ClientService);
  readonly #mayManage = inject(BusinessService).trainerAllowed(TrainerModel.CLIENTS_PERMISSION);
  protected readonly header = viewChild.required(HeaderComponent);

  protected readonly entries: readonly MenuEntry[] = [
    {
      label: 'Client Management',
      icon: 'people-outline',
      open: () => this.#open('/clients-list'),
      isShown: this.#mayManage,
    },
    {
      label: 'Assessments',
      icon: 'clipboard-outline',
      open: () => this.#open('/client-assessments'),
      isShown: this.#mayManage,
    },
    { label: 'Workout Planner', icon: 'barbell-outline', open: () => this.#open('/workout-planner') },
    { label: 'Nutrition Planner', icon: 'nutrition-outline', open: () => this.#open('/nutrition-planner') },
  ];

  ngOnEnter(): void {
    void this.header().checkUnreadExpired();
    // Most who come here open the list next, and thousands of clients take a second. The list asks again after a failure.
    if (this.#mayManage) void this.#clients.getAll().catch(() => undefined);
  }

  #open(route: string): Promise<boolean> {
    return this.#nav.navigateForward(route);
  }
}
