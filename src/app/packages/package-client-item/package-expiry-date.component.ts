/*
 * Lets the user pick a day for a client's package in a modal and sends it by one of two requests,
 * chosen by `isRestored`. The picked day starts from the package's own date and lives in `day`,
 * which the date control, the error check and `save` share. `save` goes from check to request to
 * closing the modal, and a step that fails ends it there.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import type { ServerRecord } from '@core/data/reply';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { ClientPackageModel } from '../client-package.model';
import { unpaidQuestion } from '../kept-bookings';
import { EXPIRY_ERROR, canExpireOn } from '../package-terms';
import { PackageService } from '../package.service';

/** Sets the expiry date of a client's package, including an expired one that is restored. */
@Component({
  selector: 'app-package-expiry-date-component',
  imports: [FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame [title]="title()">
      @if (isRestored() && package().restore_note; as note) {
        <p class="note" [innerHTML]="note | safe"></p>
      }
      <app-field label="Expiry date" [isShort]="true" [hasError]="errors.has('expiry_date')">
        <app-date-control controlId="package-expiry-date" [(model)]="day" />
      </app-field>
      <app-save-footer slot="foot" [text]="isRestored() ? 'Restore' : 'Save'" [save]="save" />
    </app-modal-frame>
  `,
})
export class PackageExpiryDateComponent {
  readonly #packages = inject(PackageService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly dismissed: true; readonly isChanges: true }>();
  readonly package = input.required<ClientPackageModel>();
  readonly isEdit = input(false);
  readonly isRestored = input(false);

  protected readonly title = computed(() =>
    this.isRestored() ? 'Restore package' : `${this.isEdit() ? 'Change' : 'Set'} expiry date`,
  );
  /**
   * Writable by the date control, yet set back to the package's own date whenever the `package`
   * input changes.
   */
  protected readonly day = linkedSignal(() => this.package().expiry_date);
  /**
   * `&&` leaves `false` for a valid day, so only an invalid one carries the text. On 10 March, the
   * 10th gives the error and the 11th doesn't.
   */
  protected readonly errors = new FieldErrors(() => ({
    expiry_date: !canExpireOn(this.day()) && EXPIRY_ERROR,
  }));

  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    const { id } = this.package();
    // Null stands for no date. `saveExpiryDate` sends it as null, while `restoreClientPackage`
    // leaves the field out.
    const day = this.day() ?? null;
    const write = this.isRestored()
      ? {
          // Takes no answers and has no `questionIn`, so unpaid bookings are only asked about in
          // the other branch.
          send: () => this.#packages.restoreClientPackage(id, day),
          ok: 'Package has been successfully restored',
          refused: 'Unable to restore this package',
        }
      : {
          send: (answers: ServerRecord) => this.#packages.saveExpiryDate(id, day, answers),
          questionIn: unpaidQuestion(this.title(), 'Save'),
          ok: `Expiry date has been ${this.isEdit() ? 'changed' : 'added'}`,
          refused: `Unable to ${this.isEdit() ? 'change' : 'set'} expiry date`,
        };
    const saved = await this.#writes.runWrite({ ...write, ignoresServiceText: true });
    // Without a result the modal stays open, so the user can choose another day or try again.
    if (saved) await this.handle.dismiss({ dismissed: true, isChanges: true });
  };
}
