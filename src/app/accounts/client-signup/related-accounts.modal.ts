/*
 * Lists a business's locations by name in a modal and hands the chosen id to the caller through
 * the modal's handle. Both ways out, a tap on a location and the back action, go through close,
 * and only the first passes an id. The caller can therefore tell a choice from leaving by whether
 * ptId is set.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { sortByName } from '@core/records/objects';
import type { ClientSignupDataModel } from '@core/session/client-signup-data.model';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';

addIcons({ chevronForward });

interface Choice {
  /**
   * Present in both cases, so a client who left gives an object without ptId, not an undefined
   * result.
   */
  readonly dismissed: true;
  /** Undefined if the client left without choosing. */
  readonly ptId?: string;
}

/** Asks new clients of a business with several locations to choose one. */
@Component({
  selector: 'app-authentication-related-accounts',
  imports: [IonIcon, ModalFrameComponent, PlainDirective],
  template: `
    <app-modal-frame title="Choose a location" [back]="leave">
      <p class="form-note">Choose a location below:</p>
      @for (account of sorted(); track account.pt_id) {
        <button type="button" class="row plain" (click)="close(account.pt_id)">
          <span class="row-body"><span class="row-title" [plain]="account.pt_name"></span></span>
          <ion-icon class="row-icon" name="chevron-forward" />
        </button>
      }
    </app-modal-frame>
  `,
})
export class AuthenticationRelatedAccountsComponent {
  readonly handle = injectModal<Choice>();
  readonly relatedAccounts = input<NonNullable<ClientSignupDataModel['related_accs']>>([]);
  protected readonly sorted = computed(() => sortByName(this.relatedAccounts(), ({ pt_name }) => pt_name));
  /**
   * An arrow function, so it keeps its this when the template passes it to the frame as a value.
   */
  protected readonly leave = () => this.close();

  constructor() {
    closeWithPage(this.handle);
  }

  /**
   * Called without an id when leaving, which the caller takes as a wish to go back.
   */
  protected close(ptId?: string): void {
    void this.handle.dismiss({ dismissed: true, ptId });
  }
}
