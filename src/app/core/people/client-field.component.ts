import { Component, inject, input, model } from '@angular/core';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { FieldComponent } from '@core/ui/field/field.component';
import type { ClientModel } from './client.model';
import { ClientService } from './client.service';
import { ClientSingleSelectionComponent } from './client-single-selection.component';

/** The row of a form that says whom it is about, and lets another client be chosen unless it is locked. */
@Component({
  selector: 'app-client-field',
  imports: [FieldComponent, PlainDirective],
  template: `
    <app-field
      [label]="label()"
      [isRequired]="true"
      [isSelect]="true"
      [isLocked]="isLocked()"
      [hasError]="hasError()"
    >
      @if (isLocked()) {
        <span [plain]="client()?.shownName"></span>
      } @else {
        <button type="button" [plain]="client()?.shownName" (click)="choose()"></button>
      }
    </app-field>
  `,
  styles: `
    button {
      flex: 1;
      min-height: 24px;
      font-size: 17px;
      line-height: 24px;
    }
  `,
})
export class ClientFieldComponent {
  readonly #clients = inject(ClientService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);

  readonly label = input('Client');
  readonly client = model<ClientModel | null | undefined>();
  readonly isLocked = input(false);
  readonly hasError = input(false);
  /** Whom to choose from: the active clients without the members of family accounts, or everybody whom the user may see. */
  readonly from = input<'active' | 'all'>('active');

  protected async choose(): Promise<void> {
    const selectedId = this.client()?.id;
    const clients = await this.#loader.duringVisit(() =>
      this.from() === 'all' ? this.#clients.getAll() : this.#clients.getActiveMasterClients([selectedId]),
    );
    const result = await this.#modal.openModal(ClientSingleSelectionComponent, {
      clients,
      selectedId,
      isDismissAfterSelect: true,
      isReturnClient: true,
    });
    if (result?.client && result.client.id !== selectedId) this.client.set(result.client);
  }
}
