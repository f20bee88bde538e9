import { Component, afterNextRender, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkCircleOutline, chevronDown, chevronUp } from 'ionicons/icons';
import { injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { markup } from '@core/records/markup';
import { isEmail } from '@core/records/texts';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { environment } from '@environment';

const CONTRACT = '/pts/clientpaycontracts/getcontractpdf/contract_id/';

addIcons({ checkmarkCircleOutline, chevronDown, chevronUp });

export type ContractClient = Pick<ClientModel, 'id' | 'first' | 'last' | 'email'>;

/** A preview of the email that the service sends. */
const contractEmail = ({ first, last }: ContractClient, business: string): string =>
  markup`Dear ${first} ${last},<br/><br/>Your Direct Debit Request has been activated for ${business},
    you can find a copy of the contract agreement details attached.<br/>
    If you wish to amend your Direct Debit Agreement please contact ${business}.`;

/** Offers to email a client the contract of a new direct debit. */
@Component({
  selector: 'app-payment-gateway-debitsuccess-contract-component',
  imports: [FORM, IonIcon, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Email contract" [hasBack]="hasFailed()">
      <div class="info">
        <ion-icon name="checkmark-circle-outline" />
        <div>
          <p><b>Direct Debit Request successfully created.</b></p>
          <p>
            A PDF copy of this eDDR contract has been saved
            <a target="_blank" rel="noopener" [href]="contractUrl()">(View here).</a>
          </p>
          <p>
            An email including a copy of this PDF contract will be sent to
            <b>{{ client().first }} {{ client().last }}</b> along with the Service Agreement/Terms &amp;
            Conditions.
          </p>
          <p>
            The email will be sent to <b>{{ client().email }}</b>
          </p>
        </div>
      </div>
      <app-field label="Please enter client email address (mandatory):" [hasError]="errors.has('email')">
        <input type="email" autocapitalize="off" [(ngModel)]="email" />
      </app-field>
      <button type="button" class="preview" [attr.aria-expanded]="isOpen()" (click)="isOpen.set(!isOpen())">
        Preview email <ion-icon [name]="isOpen() ? 'chevron-up' : 'chevron-down'" />
      </button>
      @if (isOpen()) {
        <div class="mail" [innerHTML]="mail() | safe"></div>
      }
      <app-save-footer slot="foot" text="Proceed" [save]="proceed" />
    </app-modal-frame>
  `,
  styleUrl: './debitsuccess-contract.component.css',
})
export class PaymentGatewayDebitsuccessContractComponent {
  readonly handle = injectModal<{ readonly isSent: true }>();
  readonly #user = inject(StateService).globalState.user;

  readonly client = input.required<ContractClient>();
  readonly contracts = input.required<readonly { readonly id: string }[]>();
  /** Resolves to null if sending failed. The contract is only offered here, so the user can try again. */
  readonly send = input.required<() => Promise<object | null>>();

  protected readonly contractUrl = computed(
    () => `${environment.WEB_APP_URL}${CONTRACT}${encodeURIComponent(this.contracts()[0]?.id ?? '')}`,
  );
  protected readonly email = linkedSignal(() => this.client().email ?? '');
  protected readonly errors = new FieldErrors(() => ({
    email: !isEmail(this.email()) && 'Email is invalid',
  }));
  protected readonly isOpen = signal(false);
  /** Sending may never succeed, e.g. without an email address, so offer a way out after the first failure. */
  protected readonly hasFailed = signal(false);
  protected readonly mail = computed(() => {
    const { business_name, country_name } = this.#user();
    return contractEmail(this.client(), business_name || country_name || '');
  });

  constructor() {
    // There is no "Back" button at first, but the phone's own one closes the form without sending.
    afterNextRender(() => (this.handle.canDismiss = true));
  }

  protected readonly proceed = async (): Promise<void> => {
    if (!this.errors.check()) return;
    if (await this.send()()) await this.handle.dismiss({ isSent: true });
    else this.hasFailed.set(true);
  };
}
