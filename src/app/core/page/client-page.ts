import { Directive, computed, inject } from '@angular/core';
import type { Navigation } from '@angular/router';
import { clientsState } from '@core/people/client-list.state';
import { ClientModel } from '@core/people/client.model';
import { StateService } from '@core/state/state.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { BasePage } from './base-page';

const NOBODY = new ClientModel();

/** A page and the tab inside it find nobody in the same navigation, for which one step back is enough. */
let left: Navigation | null = null;

/** Base of every page about the client who is open. When there is none, as after a reload, it goes back. */
@Directive()
export abstract class ClientPage extends BasePage {
  protected readonly state = inject(StateService);
  protected readonly navParams = inject(NavParamsService);

  readonly client = computed(() => this.state.of(clientsState).currentItem() ?? NOBODY);
  readonly clientName = computed(() => {
    const { first, last } = this.client();
    return [first, last].filter(Boolean).join(' ');
  });

  ngOnEnter(): void | Promise<void> {
    const client = this.client();
    if (client.id) return this.onClientEnter(client);
    const navigation = this.router.lastSuccessfulNavigation();
    if (left === navigation) return;
    left = navigation;
    this.navParams.backRouter();
  }

  /** Each arrival at the page, with the client who is open now. */
  protected abstract onClientEnter(client: ClientModel): void | Promise<void>;
}
