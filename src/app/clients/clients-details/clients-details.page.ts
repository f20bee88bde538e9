/*
 * Hosts the client form as a full page for adding and editing, which differ by whether the client
 * passed in has an id. That client arrives through the navigation state on entry, and nothing is
 * rendered until it is set. Saving and deleting are left to the form, while leaving asks it first
 * and then lets `onBack` pick the page to return to.
 */
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { ClientDetailsModel } from '@core/people/client.model';
import { BasePage } from '@core/page/base-page';
import { toDay } from '@core/records/days';
import { calendarState } from '@core/state/calendar.state';
import { StateService } from '@core/state/state.service';
import { EditorFrameComponent } from '@core/ui/editor-frame/editor-frame.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { NavService } from '@core/utilities/nav.service';
import { AvatarHeader } from '../avatar-header/avatar-header.component';
import { mayChangeStatus } from '../client-rights';
import { ClientsDetailsComponent } from '../client-details-form/clients-details.component';

/** Adds or edits a client. */
@Component({
  selector: 'app-clients-details',
  imports: [AvatarHeader, ClientsDetailsComponent, EditorFrameComponent],
  template: `
    @if (client(); as shown) {
      <app-editor-frame
        [title]="shown.id ? 'Edit client' : 'Add client'"
        [back]="leave"
        [canRemove]="isAllowDelete()"
        [remove]="form.onDelete"
        [save]="form.onSave"
      >
        <app-avatar-header [currentClient]="shown.id ? shown : form.record()" [hideInfo]="true" />
        <app-clients-details-component #form [client]="shown" (goBack)="onBack()" />
      </app-editor-frame>
    }
  `,
})
export default class ClientsDetailsPage extends BasePage {
  readonly #nav = inject(NavService);
  readonly #navParams = inject(NavParamsService);
  readonly #state = inject(StateService);

  protected readonly details = viewChild(ClientsDetailsComponent);
  protected readonly client = signal<ClientDetailsModel | null>(null);
  readonly #mayChangeStatus = mayChangeStatus();
  /** A client must have been inactive before the form opened to be deleted. */
  protected readonly isAllowDelete = computed(() => {
    const client = this.client();
    return (
      this.#mayChangeStatus && Boolean(client?.id) && client?.status === ClientDetailsModel.INACTIVE_STATUS
    );
  });

  /**
   * Without a client in the navigation state there is nothing to show, so `client` stays as it is
   * and `backRouter` takes over.
   */
  ngOnEnter(): void {
    const client = this.#navParams.state?.['client'];
    if (client) this.client.set(client as ClientDetailsModel);
    else this.#navParams.backRouter();
  }

  /**
   * The form exists only while `client` is set. With no form there are no edits to lose, so
   * leaving is allowed.
   */
  readonly mayLeave = async (): Promise<boolean> => (await this.details()?.mayLeave()) ?? true;

  protected readonly leave = async (): Promise<void> => {
    if (await this.mayLeave()) await this.onBack();
  };

  /** Returns to the page in `returnUrl` if it is one of the app's, otherwise to the client or the list. */
  protected readonly onBack = (): unknown => {
    // Stops here if the user has already moved on, so a form that finishes late can't navigate
    // away from another page.
    if (!this.isOnTop()) return undefined;
    const returnUrl = this.router.parseUrl(this.router.url).queryParamMap.get('returnUrl');
    // Only an exact match with a top-level route path is followed. Route paths have no leading
    // slash, so `event` can match, while `/event` or a full web address falls through to the
    // default below.
    if (returnUrl && this.router.config.some(({ path }) => path === returnUrl)) {
      // Set before navigating, so that the event page opens on the day the calendar is showing.
      if (returnUrl === 'event')
        this.#navParams.state = { date: toDay(this.#state.of(calendarState).currentDate()) };
      return this.#nav.navigateBack(`/${returnUrl}`);
    }
    return this.#nav.navigateBack(this.client()?.id ? '/clients-setting' : '/clients-list');
  };
}
