import { Directive, computed, inject } from '@angular/core';
import type { Navigation } from '@angular/router';
import { clientsState } from '@core/people/client-list.state';
import { ClientModel } from '@core/people/client.model';
import { StateService } from '@core/state/state.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { BasePage } from './base-page';

const NOBODY = new ClientModel();

/**
 * The navigation that was already undone. A page and its tab may both find no client, but must only go back
 * once.
 */
let left: Navigation | null = null;

/** The base class of all pages about the open client. Goes back if there is none, e.g. after a reload. */
@Directive()
export abstract class ClientPage extends BasePage {
  protected readonly state = inject(StateService);
  protected readonly navParams = inject(NavParamsService);

  readonly client = computed(() => this.state.of(clientsState).currentItem() ?? NOBODY);
  readonly clientName = computed(() => (this.client().id ? this.client().shownName : ''));

  ngOnEnter(): void | Promise<void> {
    const client = this.client();
    if (client.id) return this.onClientEnter(client);
    const navigation = this.router.lastSuccessfulNavigation();
    if (left === navigation) return;
    left = navigation;
    this.navParams.backRouter();
  }

  /** Called whenever the user opens the page, with the current client. */
  protected abstract onClientEnter(client: ClientModel): void | Promise<void>;
}
