/*
 * Builds a static menu whose entries each hold a label, an icon and a function that navigates to a
 * route. The right to manage clients is read once while the page is constructed, and it decides
 * both which entries show and whether the client list is fetched in advance. Entering the page
 * starts the header's check and this fetch without waiting for either, so the menu stays usable
 * meanwhile.
 */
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

// Ionicons registers these under their kebab-case names, so peopleOutline becomes the
// "people-outline" used in the entries below.
addIcons({ barbellOutline, clipboardOutline, nutritionOutline, peopleOutline });

/** Links to the clients and to their assessments, workouts and nutrition. */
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
  /**
   * Must stay above entries: field initialisers run from top to bottom, and the entries copy this
   * value when they are built.
   */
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
    // The header is a required view child, so reading it throws before the view exists. That is
    // why this runs on entry and not in a constructor.
    void this.header().checkUnreadExpired();
    // Preloads the client list, which most users open next and which can take a second. The list itself
    // reports any error.
    if (this.#mayManage) void this.#clients.getAll().catch(() => undefined);
  }

  #open(route: string): Promise<boolean> {
    return this.#nav.navigateForward(route);
  }
}
