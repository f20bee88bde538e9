/*
 * Lets the signed-in user fill in their own form, using the same ClientForm and component as the
 * trainer's page but without the option to clear it. Entering the page opens the form for the
 * user's id, and both the header and the form leave through one function.
 */
import { Component, inject } from '@angular/core';
import { BasePage } from '@core/page/base-page';
import { forClientText } from '@core/people/for-client-text';
import { StateService } from '@core/state/state.service';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { NavService } from '@core/utilities/nav.service';
import { ClientForm } from './client-form';
import { ClientFormComponent } from './client-form.component';

/** The signed-in client's own form. */
@Component({
  selector: 'app-setting-client-form',
  imports: [ClientFormComponent, EmptyStateComponent, PageHeaderComponent],
  template: `
    <app-page-header title="Client Form" [subtitle]="forClientText()" [back]="leave" [mayLeave]="mayLeave" />
    <app-client-form [form]="form">
      <app-empty-state picture="assets/img/client_invoices_empty.svg" text="You haven't enabled this yet." />
    </app-client-form>
  `,
})
export default class MyClientFormPage extends BasePage {
  readonly #nav = inject(NavService);
  readonly #state = inject(StateService);

  protected readonly forClientText = forClientText();
  /**
   * Wrapped in an arrow function because `leave` is assigned two fields later and would still be
   * undefined here.
   */
  protected readonly form = new ClientForm(() => this.leave());
  protected readonly back = (): unknown => this.#nav.navigateBack('/setting-menu');
  protected readonly leave = (): unknown => this.isOnTop() && this.back();
  /**
   * Taken from the form during construction, so this field has to stay below `form`.
   */
  readonly mayLeave = this.form.edited.mayLeave;

  ngOnEnter(): Promise<void> {
    // The id may be missing from the state, in which case an empty string is passed, as `open` is
    // given a string.
    return this.form.open(this.#state.globalState.user().id ?? '');
  }
}
