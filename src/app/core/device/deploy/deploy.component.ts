import { Component, inject, signal } from '@angular/core';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { injectModal } from '@core/feedback/modal.service';
import { StateService } from '@core/state/state.service';
import { LiveUpdate } from '../live-update';

const DEFAULT_COLOR = '#2fb9f8';
const APP_LOGO = 'assets/img/logo.png';

/**
 * Shows the progress while the app updates. It restarts the app at the end, so there is only a "Close" button
 * if the update fails.
 */
@Component({
  selector: 'app-deploy-component',
  imports: [IonProgressBar, IonSpinner],
  templateUrl: './deploy.component.html',
  styleUrl: './deploy.component.css',
})
export class DeployComponent {
  readonly handle = injectModal();
  readonly #brand = inject(StateService).brand();

  protected readonly logo = (this.#brand.id && this.#brand.logo) || APP_LOGO;
  protected readonly color = this.#brand.loginColor || DEFAULT_COLOR;
  protected readonly status = 'Updating';
  protected readonly progress = signal(0);
  protected readonly hasFailed = signal(false);

  constructor() {
    inject(LiveUpdate)
      .synchronise((progress) => this.progress.set(progress))
      .catch((error: unknown) => {
        console.error('Live update', error);
        this.hasFailed.set(true);
      });
  }
}
