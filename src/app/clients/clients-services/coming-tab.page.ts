import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';

/** Stands in for a tab that the app doesn't have yet. */
@Component({
  selector: 'app-coming-tab',
  imports: [EmptyStateComponent, IonContent],
  template: `<ion-content><app-empty-state picture="" text="Coming soon" /></ion-content>`,
})
export default class ComingTabPage {}
