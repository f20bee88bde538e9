import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

/** Stands in for a tab that the app doesn't have yet. */
@Component({
  selector: 'app-coming-tab',
  imports: [IonContent],
  template: `<ion-content />`,
})
export default class ComingTabPage {}
