/*
 * Shows the assessment history of one client for a trainer. The client signal drives everything:
 * the template shows a hint until it has an id, and the list loads by that id. On entering, the
 * client comes from the navigation state or from an earlier choice, otherwise the selection opens
 * at once. The choice is written back to the navigation state.
 */
import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { personOutline } from 'ionicons/icons';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { ClientSingleSelectionComponent } from '@core/people/client-single-selection.component';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { AssessmentHistoryComponent } from './assessment-history.component';
import { assessmentsOf } from './assessments-of';

addIcons({ personOutline });

/** The assessments of a client chosen here or passed in by the previous page. */
@Component({
  selector: 'app-client-assessments',
  imports: [AssessmentHistoryComponent, IonContent, IonIcon, PageHeaderComponent],
  template: `
    <app-page-header title="Client assessments" [back]="onBack">
      <button
        slot="end"
        type="button"
        class="bar-button"
        aria-label="Choose a client"
        (click)="openClientSelection()"
      >
        <ion-icon name="person-outline" />
      </button>
    </app-page-header>
    @if (client().id) {
      <app-assessment-history
        action="New assessment"
        [client]="client()"
        [list]="assessments.list"
        (add)="assessments.open()"
        (openAssessment)="assessments.open($event)"
      />
    } @else {
      <ion-content>
        <p class="info" role="status">First you must choose a client to view their Assessment History.</p>
      </ion-content>
    }
  `,
})
export default class ClientAssessmentsPage extends BasePage {
  readonly #clients = inject(ClientService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #route = inject(ActivatedRoute);

  /**
   * An empty model means that no client has been chosen, so code has to check the id, not the
   * object.
   */
  protected readonly client = signal(new ClientModel());
  /**
   * Gets the signal itself, so each load reads the current client. It has to come after `client`,
   * as fields are initialised in order, and it has to stay a field, as assessmentsOf injects
   * services.
   */
  protected readonly assessments = assessmentsOf(this.client);

  async ngOnEnter(): Promise<void> {
    // Only a client's menu passes in a client. Without its return address, the state may be left over from another page.
    const passedClient = this.#returnUrl
      ? (this.#navParams.state?.['client'] as ClientModel | undefined)
      : undefined;
    // If no client was passed in, the one already chosen on this page is kept.
    if (passedClient?.id) this.client.set(passedClient);
    if (this.client().id) await this.assessments.list.enter();
    else await this.openClientSelection();
  }

  protected async openClientSelection(): Promise<void> {
    const clients = await this.#loader.duringVisit(() => this.#clients.getAll());
    // The current client is marked in the popup. Null stands for no selection, as an empty model
    // has no usable id.
    const chosen = await this.#modal.openModal(ClientSingleSelectionComponent, {
      clients,
      selectedId: this.client().id || null,
      isReturnClient: true,
      isDismissAfterSelect: true,
    });
    // Closing the popup without a choice keeps the current client and list.
    if (!chosen?.client) return;
    this.client.set(chosen.client);
    // Show the same client when the user returns to this page.
    this.#navParams.state = { client: chosen.client };
    // Must come after the client is set, because the list's load function reads the id from the
    // signal.
    await this.assessments.list.enter();
  }

  /**
   * An arrow function keeps `this` when the page header calls it.
   */
  protected readonly onBack = (): unknown => {
    // Clears the state so that the client isn't left over for the next page.
    this.#navParams.state = null;
    return this.#nav.navigateBack(this.#returnUrl ? `/${this.#returnUrl}` : '/tabs/clients');
  };

  /** Only accepts paths within the app, as anybody can write something else into the address. */
  get #returnUrl(): string {
    // The whole text must consist of word characters, slashes and hyphens. So 'tabs/home' is
    // accepted, while a text with a colon, dot or question mark gives an empty string. The page
    // then acts as if there were no return address: it ignores a passed client and goes back to
    // the clients tab.
    return /^[\w/-]+$/.exec(this.#route.snapshot.queryParamMap.get('returnUrl') ?? '')?.[0] ?? '';
  }
}
