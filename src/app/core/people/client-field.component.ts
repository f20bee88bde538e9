/*
 * Shows the chosen client in a form row and, on a tap, loads the clients, opens the selection
 * modal and writes the answer back to the two-way `client` model. `from` and `former` are read at
 * each tap, so a change to them applies the next time the modal opens. A locked row renders no
 * button, so it can't start that path.
 */
import { Component, inject, input, model } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { chevronForward } from 'ionicons/icons';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { sortByName } from '@core/records/objects';
import { FieldValueDirective } from '@core/ui/field/field-value.directive';
import { FieldComponent } from '@core/ui/field/field.component';
import type { ClientModel } from './client.model';
import { ClientService } from './client.service';
import { ClientSingleSelectionComponent } from './client-single-selection.component';

// Registered when the module loads, so that the template can refer to the icon as
// "chevron-forward".
addIcons({ chevronForward });

/**
 * A form row for selecting a client, or only showing them if `isLocked`. With `isShort`, the name is on the
 * right, and "Select client…" shows until one is selected.
 */
@Component({
  selector: 'app-client-field',
  imports: [FieldComponent, FieldValueDirective, IonIcon, PlainDirective],
  template: `
    <app-field
      [label]="label()"
      [isShort]="isShort()"
      [isRequired]="!isShort()"
      [isSelect]="!isShort()"
      [isLocked]="isLocked()"
      [hasError]="hasError()"
    >
      @if (isLocked()) {
        <span [plain]="client()?.shownName"></span>
      } @else if (!isShort()) {
        <button type="button" (click)="choose()">
          <span appFieldValue [plain]="client()?.shownName"></span>
        </button>
      } @else {
        <button type="button" class="choice" [class.link]="!client()" (click)="choose()">
          <span appFieldValue [plain]="client()?.shownName ?? 'Select client…'"></span>
          <ion-icon name="chevron-forward" />
        </button>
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

    .choice {
      display: flex;
      align-items: center;
      gap: 4px;
      color: var(--text-2);
      font-size: 16px;
      text-align: right;
    }

    .choice.link {
      color: var(--brand-ink);
    }

    span {
      min-width: 0;
      overflow-wrap: anywhere;
    }

    ion-icon {
      flex: none;
      margin-right: -5px;
      color: var(--icon);
      font-size: 18px;
    }
  `,
})
export class ClientFieldComponent {
  readonly #clients = inject(ClientService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);

  readonly label = input('Client');
  /**
   * Both null and undefined mean that nobody is selected yet.
   */
  readonly client = model<ClientModel | null | undefined>();
  readonly isShort = input(false);
  readonly isLocked = input(false);
  readonly hasError = input(false);
  /**
   * "active" lists clients who can pay: a family appears once, and can be found by all its names. "all" lists
   * every client that the user can see.
   */
  readonly from = input<'active' | 'all'>('active');
  /** Loads former clients to list as well. */
  readonly former = input<() => Promise<readonly ClientModel[]>>(() => Promise.resolve([]));

  protected async choose(): Promise<void> {
    // Read once before any waiting, so that the list, the preselection and the final comparison
    // all use the same id.
    const selectedId = this.client()?.id;
    const isForAll = this.from() === 'all';
    // The requests run side by side. The selected id is passed along so that a visible client who
    // is no longer active still appears in the "active" list. Family names are skipped for "all",
    // where members have rows of their own.
    const [clients, families, former] = await this.#loader.duringVisit(() =>
      Promise.all([
        isForAll ? this.#clients.getAll() : this.#clients.getActiveMasterClients([selectedId]),
        isForAll ? undefined : this.#clients.getFamilies(),
        this.former()(),
      ]),
    );
    // Former clients are merged in by name instead of trailing at the end; without them, the list
    // keeps the order it was loaded in.
    const result = await this.#modal.openModal(ClientSingleSelectionComponent, {
      clients: former.length ? sortByName([...clients, ...former], (one) => one.shownName) : clients,
      families,
      selectedId,
      isDismissAfterSelect: true,
      isReturnClient: true,
    });
    // Closing without a choice leaves the field as it was. Picking the same client again, such as
    // "7" when "7" is selected, doesn't set the model, so the parent gets no change event.
    if (result?.client && result.client.id !== selectedId) this.client.set(result.client);
  }
}
