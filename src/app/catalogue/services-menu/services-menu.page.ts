/*
 * Shows the menu of the things a business sells and opens the list behind each entry. Packages,
 * memberships and products go through the category service, while the two kinds of template are
 * plain navigation. Entering the page also starts a check in the header.
 */
import { Component, inject, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { addIcons } from 'ionicons';
import { barbellOutline, cubeOutline, peopleOutline, pricetagOutline, ribbonOutline } from 'ionicons/icons';
import { BasePage } from '@core/page/base-page';
import { HeaderComponent } from '@core/ui/header/header.component';
import { type MenuEntry, MenuListComponent } from '@core/ui/menu-list/menu-list.component';
import { NavService } from '@core/utilities/nav.service';
import { ServiceCateService, type ServiceType } from '../service-cate.service';

// Runs once when the module loads. The entries refer to these icons by their dashed names, such as
// cube-outline for cubeOutline, so an icon used below must be registered here.
addIcons({ barbellOutline, cubeOutline, peopleOutline, pricetagOutline, ribbonOutline });

/** Links to everything that the business sells. */
@Component({
  selector: 'app-services-menu',
  imports: [HeaderComponent, IonContent, MenuListComponent],
  template: `
    <app-header-component title="Services" />
    <ion-content><app-menu-list [entries]="entries" /></ion-content>
  `,
})
export default class ServicesMenuPage extends BasePage {
  readonly #nav = inject(NavService);
  readonly #service = inject(ServiceCateService);
  protected readonly header = viewChild.required(HeaderComponent);

  protected readonly entries: readonly MenuEntry[] = [
    { label: 'Packages', icon: 'cube-outline', tint: 'blue', open: () => this.#openCatalogue('package') },
    {
      label: 'Memberships',
      icon: 'ribbon-outline',
      tint: 'green',
      open: () => this.#openCatalogue('membership'),
    },
    {
      label: 'Products',
      icon: 'pricetag-outline',
      tint: 'yellow',
      open: () => this.#openCatalogue('product'),
    },
    {
      label: 'Session Templates',
      icon: 'barbell-outline',
      tint: 'purple',
      open: () => this.#nav.navigateForward('/services-session-template-list'),
    },
    {
      label: 'Class Templates',
      icon: 'people-outline',
      tint: 'orange',
      open: () => this.#nav.navigateForward('/services-class-template-list'),
    },
  ];

  /**
   * The header is a required view child and can't be read before the view exists, so the check
   * waits until the page is entered. Nothing waits for its result.
   */
  ngOnEnter(): void {
    void this.header().checkUnreadExpired();
  }

  #openCatalogue(type: ServiceType): Promise<void> {
    // The route is built from the type, so "package" leads to services-package-list. A new type
    // needs a route of that form.
    return this.#service.getServiceCategories(type, `services-${type}-list`);
  }
}
