/*
 * Shows the client form in a modal and answers whoever opened it with a client id. The form does
 * the work: the frame asks it whether the modal may close, the avatar header shows its current
 * record and the footer triggers its save. When the form emits `goBack`, the modal is dismissed as
 * a success with the emitted id.
 */
import { Component } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import type { NewClientResult } from '@core/people/new-client-modal';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { AvatarHeader } from '../avatar-header/avatar-header.component';
import { ClientsDetailsComponent } from '../client-details-form/clients-details.component';

/** Adds a client from within a client selection. */
@Component({
  selector: 'app-client-selection-new-client',
  imports: [AvatarHeader, ClientsDetailsComponent, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Add client" [mayLeave]="form.mayLeave">
      <app-avatar-header [currentClient]="form.record()" [hideInfo]="true" />
      <app-clients-details-component #form (goBack)="close($event)" />
      <app-save-footer slot="foot" [save]="form.onSave" />
    </app-modal-frame>
  `,
})
export class ClientSelectionNewClient {
  readonly handle = injectModal<NewClientResult>();

  protected close(clientId: string): void {
    void this.handle.dismiss({ dismissed: true, isSuccess: true, clientId });
  }
}
