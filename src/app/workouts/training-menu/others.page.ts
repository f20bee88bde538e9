import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavService } from '@core/utilities/nav.service';

/** The target of old links to workouts and nutrition. It only has a button back to the menu. */
@Component({
  selector: 'app-others',
  imports: [IonContent, PageHeaderComponent],
  template: `
    <app-page-header [title]="title" [back]="onBack" />
    <ion-content />
  `,
})
export default class OthersPage {
  readonly #nav = inject(NavService);
  protected readonly title = String(inject(ActivatedRoute).snapshot.data['title']);
  protected readonly onBack = (): unknown => this.#nav.navigateBack('/tabs/more');
}
