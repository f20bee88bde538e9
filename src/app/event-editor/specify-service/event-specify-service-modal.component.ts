/*
 * Turns the offers and clients it receives into rows, and keeps a working copy of the choices, by
 * client id, for the switches and selects to edit. The inputs feed `rows`, and `rows` together
 * with `chosen` seeds `choices`. Each control passes only the fields it changes to `change`, which
 * merges them into that client's choice. `save` closes the modal with the whole map, including
 * clients whose default was left alone.
 */
import { Component, computed, input, linkedSignal } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { ClientAvatarComponent } from '@core/people/client-avatar.component';
import type { ClientModel } from '@core/people/client.model';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { eventWords } from '@app/events/event.model';
import type { ServiceChoice } from '@app/events/event.service';
import { type Choices, type Offers, clientChoices, firstChoice, renewalOf } from './service-choices';

/** Selects the package or membership that each client pays with. Returns the choices without saving them. */
@Component({
  selector: 'app-event-specify-service-modal-component',
  imports: [ClientAvatarComponent, FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Specify package or membership" subtitle="to deduct from">
      @for (row of rows(); track row.client.id) {
        @let choice = choices()[row.client.id]!;
        <section class="form-group">
          <h2 class="row-title">
            <app-client-avatar [client]="row.client" [size]="36" />
            <span [plain]="row.client.shownName"></span>
          </h2>
          @if (row.packages.length) {
            <app-switch-field
              [label]="'Deduct ' + title() + ' from package?'"
              [isOn]="choice.use_package"
              [disabled]="choice.use_membership ?? false"
              (isOnChange)="change(row.client.id, { use_package: $event })"
            />
            @if (choice.use_package) {
              <app-field [label]="'Deduct ' + title() + ' from package'" [isSelect]="true">
                <select
                  [ngModel]="choice.client_package_id"
                  (ngModelChange)="change(row.client.id, { client_package_id: $event })"
                >
                  @if (!choice.client_package_id) {
                    <option value="">No Package</option>
                  }
                  @for (held of row.packages; track held.id) {
                    <option [value]="held.id" [plain]="held.name"></option>
                  }
                </select>
                @if (renewalOf(row, choice); as renewal) {
                  <p slot="under" class="form-note">{{ renewal }}</p>
                }
              </app-field>
            }
          }
          @if (row.memberships.length) {
            <app-switch-field
              [label]="'Deduct ' + title() + ' from membership?'"
              [isOn]="choice.use_membership"
              [disabled]="choice.use_package ?? false"
              (isOnChange)="change(row.client.id, { use_membership: $event })"
            />
            @if (choice.use_membership) {
              <app-field [label]="'Deduct ' + title() + ' from membership'" [isSelect]="true">
                <select
                  [ngModel]="choice.membership_owing_id"
                  (ngModelChange)="change(row.client.id, { membership_owing_id: $event })"
                >
                  @if (!choice.membership_owing_id) {
                    <option value="">No Membership</option>
                  }
                  @for (held of row.memberships; track held.id) {
                    <option [value]="held.id" [plain]="held.name"></option>
                  }
                </select>
              </app-field>
            }
          }
        </section>
      }
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
  styles: `
    h2 {
      display: flex;
      align-items: center;
      gap: 12px;
      padding: 12px var(--side) 4px;
      margin: 0;
    }
  `,
})
export class EventSpecifyServiceModalComponent {
  readonly handle = injectModal<{ readonly dismissed: true; readonly clientSpecify: Choices }>();
  /**
   * Only affects the wording of the switches and fields.
   */
  readonly isClass = input(false);
  readonly offers = input<Offers['byClient']>({});
  /** Previous choices. */
  readonly chosen = input<Choices>({});
  /**
   * Clients missing here get no row, even if there is an offer for them.
   */
  readonly clients = input<readonly ClientModel[]>([]);

  protected readonly title = computed(() => eventWords(this.isClass()).title);
  protected readonly rows = computed(() => clientChoices(this.offers(), this.clients()));
  /**
   * Starts again whenever the rows or `chosen` change, which drops edits made until then. A
   * previous choice replaces the default as a whole. Without one, a client whose only offer is
   * package "5" starts with `use_package` on and `client_package_id` "5". Each row gets an entry,
   * which the template relies on when it looks up a choice by client id.
   */
  protected readonly choices = linkedSignal((): Choices =>
    Object.fromEntries(
      this.rows().map(({ client: { id }, ...offer }) => [id, this.chosen()[id] ?? firstChoice(offer)]),
    ),
  );

  /**
   * Templates can only reach members of the class, so the imported function needs a field.
   */
  protected readonly renewalOf = renewalOf;

  constructor() {
    closeWithPage(this.handle);
  }

  /**
   * Copies the map and the client's choice instead of changing them, so that the signal notifies
   * its readers. Turning a switch off keeps the selected id, so turning it on again shows the same
   * package. That only one of the two is used is up to the template, which disables each switch
   * while the other is on.
   */
  protected change(id: string, change: ServiceChoice): void {
    this.choices.update((choices) => ({ ...choices, [id]: { ...choices[id], ...change } }));
  }

  /**
   * An arrow function, so that `this` still works when the footer calls it. Ids can be filled in
   * while both switches are off, so the result has to be read by its `use_` flags.
   */
  protected readonly save = () => this.handle.dismiss({ dismissed: true, clientSpecify: this.choices() });
}
