import { Component, inject, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  barbellOutline,
  chevronForward,
  cubeOutline,
  peopleOutline,
  pricetagOutline,
  ribbonOutline,
} from 'ionicons/icons';
import { ServiceConstants } from '@core/constants/catalogue.constants';
import { BasePage } from '@core/shell/base-page';
import { HeaderComponent } from '@core/ui/header/header.component';
import { NavService } from '@core/utilities/nav.service';
import { ServiceCateService, type ServiceType } from '../service-cate.service';

addIcons({ barbellOutline, chevronForward, cubeOutline, peopleOutline, pricetagOutline, ribbonOutline });

/** The way into everything that the business sells. */
@Component({
  selector: 'app-services-menu',
  imports: [HeaderComponent, IonContent, IonIcon],
  template: `
    <app-header-component title="Services" />
    <ion-content>
      <div class="rows">
        @for (entry of entries; track entry.type) {
          <button type="button" class="row menu" (click)="goto(entry.type)">
            <span class="tile" [class]="entry.tint"><ion-icon [name]="entry.icon" aria-hidden="true" /></span>
            <span class="row-body"
              ><span class="row-title">{{ entry.label }}</span></span
            >
            <ion-icon class="row-sign" name="chevron-forward" aria-hidden="true" />
          </button>
        }
      </div>
    </ion-content>
  `,
})
export default class ServicesMenuPage extends BasePage {
  readonly #nav = inject(NavService);
  readonly #service = inject(ServiceCateService);
  protected readonly header = viewChild.required(HeaderComponent);

  protected readonly entries = [
    { type: ServiceConstants.PACKAGE_TYPE, label: 'Packages', icon: 'cube-outline', tint: 'blue' },
    { type: ServiceConstants.MEMBERSHIP_TYPE, label: 'Memberships', icon: 'ribbon-outline', tint: 'green' },
    { type: ServiceConstants.PRODUCT_TYPE, label: 'Products', icon: 'pricetag-outline', tint: 'yellow' },
    {
      type: ServiceConstants.SESSION_TEMPLATE_TYPE,
      label: 'Session Templates',
      icon: 'barbell-outline',
      tint: 'purple',
    },
    {
      type: ServiceConstants.CLASS_TEMPLATE_TYPE,
      label: 'Class Templates',
      icon: 'people-outline',
      tint: 'orange',
    },
  ];

  ngOnEnter(): void {
    void this.header().checkUnreadExpired();
  }

  protected goto(type: string): void {
    if (type === ServiceConstants.SESSION_TEMPLATE_TYPE)
      void this.#nav.navigateForward('/services-session-template-list');
    else if (type === ServiceConstants.CLASS_TEMPLATE_TYPE)
      void this.#nav.navigateForward('/services-class-template-list');
    else void this.#service.getServiceCategories(type as ServiceType, `services-${type}-list`);
  }
}
