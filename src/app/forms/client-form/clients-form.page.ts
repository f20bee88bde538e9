/*
 * Shows a client's form on one tab and that client's attachments on another, both for the client
 * the page is currently on. One ClientForm holds the form's state for the page's lifetime, while
 * entering the page loads the right client into it. The form is merely hidden on the other tab, so
 * its edits survive a switch, whereas the attachments are created when their tab is shown. They
 * are also recreated when the client's id changes, as they load their list once, on creation.
 */
import { Component, inject, signal } from '@angular/core';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { ClientPage } from '@core/page/client-page';
import { BusinessService } from '@core/people/business.service';
import type { ClientModel } from '@core/people/client.model';
import { EmptyStateComponent } from '@core/ui/empty-state/empty-state.component';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { NavService } from '@core/utilities/nav.service';
import { ClientFormAttachmentsComponent } from '../documents/client-form-attachments.component';
import { ClientForm } from './client-form';
import { ClientFormComponent } from './client-form.component';

/** Lets trainers read a client's form, clear it, or fill it in for the client. */
@Component({
  selector: 'app-clients-client-form',
  imports: [
    ClientFormAttachmentsComponent,
    ClientFormComponent,
    EmptyStateComponent,
    PageHeaderComponent,
    SegmentComponent,
  ],
  template: `
    <app-page-header title="Client Form" [subtitle]="clientName()" [back]="leave" [mayLeave]="mayLeave">
      <app-segment slot="below" [options]="tabs" [(chosen)]="tab" />
    </app-page-header>
    <app-client-form
      [hidden]="tab() !== FORM_TAB"
      [form]="form"
      [canClear]="true"
      (clear)="form.reset(client().shownName)"
    >
      <app-empty-state
        picture="assets/img/client_invoices_empty.svg"
        text="Online client form not configured yet."
      >
        @if (maySetUp) {
          <button type="button" class="text-button" (click)="setUp()">Set one up here</button>
        }
      </app-empty-state>
    </app-client-form>
    @if (tab() !== FORM_TAB) {
      @for (id of [client().id]; track id) {
        <app-client-form-attachments-component [clientId]="id" />
      }
    }
  `,
})
export default class ClientsFormPage extends ClientPage {
  readonly #nav = inject(NavService);

  protected readonly FORM_TAB = 'ONLINE_CLIENT_FORM_TAB';
  protected readonly tabs = [
    { key: this.FORM_TAB, title: 'Online client form' },
    { key: 'ATTACHMENTS_TAB', title: 'Attachments' },
  ];
  /**
   * Typed to allow null because the segment writes back through a two-way binding. Any value other
   * than FORM_TAB shows the attachments.
   */
  protected readonly tab = signal<string | null>(this.FORM_TAB);
  /**
   * The arrow function matters: `leave` is assigned further down, so passing `this.leave` directly
   * would hand over undefined.
   */
  protected readonly form = new ClientForm(() => this.leave());
  /**
   * Read once when the page is created, so a later change of permission doesn't show or hide the
   * button on an open page.
   */
  protected readonly maySetUp = inject(BusinessService).trainerAllowed(TrainerConstants.SETTINGS_PERMISSION);
  /** Always goes to the client's menu, as the previous page may be the form's settings. */
  protected readonly back = (): unknown => this.#nav.navigateBack('/clients-setting');
  /**
   * Shared by the header's back button and the form's own callback. It does nothing while the page
   * isn't on top, so a late callback can't navigate away from another page.
   */
  protected readonly leave = (): unknown => this.isOnTop() && this.back();
  /** Opens the form's tab first, as saving may show errors there. */
  readonly mayLeave = (): Promise<boolean> => {
    // The switch has to come before the check below, which may need the form to be visible.
    // Without changes the chosen tab stays as it is.
    if (this.form.edited.isChanged()) this.tab.set(this.FORM_TAB);
    return this.form.edited.mayLeave();
  };

  protected onClientEnter({ id }: ClientModel): Promise<void> {
    return this.form.open(id);
  }

  protected setUp(): void {
    void this.#nav.navigateForward('/setting-client-area?tab=CLIENT_FORM_SETUP_TAB');
  }
}
