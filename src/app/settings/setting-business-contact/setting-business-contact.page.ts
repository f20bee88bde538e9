/*
 * Lists the contact lines held in the shared state and returns to the settings menu if there are
 * none.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { BasePage } from '@core/page/base-page';
import { SafePipe } from '@core/pipes/safe.pipe';
import { StateService } from '@core/state/state.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavService } from '@core/utilities/nav.service';

/** The contact details of the business, which the settings menu has loaded. */
@Component({
  selector: 'app-settings-business-contact',
  imports: [IonContent, PageHeaderComponent, SafePipe],
  template: `
    <app-page-header title="Business contact info" [back]="back" />
    <ion-content>
      <div class="rows">
        @for (line of state.brand().contact; track $index) {
          <p class="row plain"><span [innerHTML]="line | safe"></span></p>
        }
      </div>
    </ion-content>
  `,
})
export default class SettingsBusinessContactPage extends BasePage {
  readonly #nav = inject(NavService);
  protected readonly state = inject(StateService);
  protected readonly back = (): void => void this.#nav.navigateBack('/setting-menu');

  ngOnEnter(): void {
    // A missing list and an empty one are treated alike. This can happen if the page is opened
    // directly, before the menu has filled the state. Replacing the URL keeps the empty page out
    // of the history, so going back doesn't lead here again.
    if (!this.state.brand().contact?.length)
      void this.#nav.navigateRoot('/setting-menu', { replaceUrl: true });
  }
}
