/*
 * Edits a family member in a popup and saves it as an account below the client with the master
 * account. `EditedForm` holds the values being edited, the inputs write to them through `form`,
 * and `save` reads them back, checks the names and sends them. The popup is dismissed with a
 * result only after a successful write, which is how the opener knows that it has to reload.
 */
import { Component, inject, input } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { fields } from '@core/records/fields';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import { ClientRecordService } from '../client-record.service';
import { FamilyMember } from './family-member.model';

/** Adds or edits a family member. */
@Component({
  selector: 'app-client-family-member-popup-component',
  imports: [FORM, PopupFrameComponent],
  template: `
    <app-popup-frame
      [title]="(member().id ? 'Edit' : 'Add') + ' family member'"
      [answers]="answers"
      [close]="leave"
    >
      <app-field label="First name" [isRequired]="true" [hasError]="errors.has('first')">
        <input
          type="text"
          autocapitalize="words"
          maxlength="255"
          [id]="ids.first"
          [(ngModel)]="form.first"
          (ngModelChange)="errors.clear('first')"
        />
      </app-field>
      <app-field label="Last name" [isRequired]="true" [hasError]="errors.has('last')">
        <input
          type="text"
          autocapitalize="words"
          maxlength="255"
          [id]="ids.last"
          [(ngModel)]="form.last"
          (ngModelChange)="errors.clear('last')"
        />
      </app-field>
      <app-field label="Relationship">
        <input
          type="text"
          maxlength="255"
          [id]="ids.relationship"
          [(ngModel)]="form.family_member_relationship"
        />
      </app-field>
    </app-popup-frame>
  `,
})
export class ClientFamilyMemberPopupComponent {
  readonly #records = inject(ClientRecordService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly dismissed: true; readonly isChanges: true }>();
  /**
   * The default member has no id, and the missing id is what makes this popup add instead of edit.
   */
  readonly member = input(new FamilyMember());
  /** The client with the master account. */
  readonly parentClientId = input.required<string>();

  readonly #edited = new EditedForm('family member', {
    // Passed as a function because inputs aren't set yet while the fields are initialized. Reading
    // `member` right here would give the empty default even when editing.
    opened: () => this.member(),
    save: () => this.save(),
  });
  protected readonly form = fields(this.#edited.form);
  protected readonly errors = new FieldErrors<'first' | 'last'>();
  /** These ids contain the control character U+0008. */
  protected readonly ids = {
    first: 'family-\u0008member-form-\u0008first',
    last: 'family-\u0008member-form-last',
    relationship: 'family-\u0008member-form-relationship',
  };
  protected readonly answers: readonly PopupAnswer[] = [
    { text: 'Cancel', act: () => this.handle.dismiss() },
    { text: 'Save', act: () => this.save(), isMain: true },
  ];

  /**
   * Closes only if the edited form agrees, so a user who chooses to keep editing stays in the
   * popup.
   */
  protected readonly leave = async (): Promise<unknown> =>
    (await this.#edited.mayLeave()) && this.handle.dismiss();

  protected async save(): Promise<void> {
    const { id, first, last, family_member_relationship } = this.#edited.form();
    // Marks from an earlier attempt are removed first, so a name filled in since then no longer
    // counts as missing. The relationship is optional and isn't checked. If a name is missing,
    // nothing is sent.
    this.errors.clear();
    this.errors.require({ first, last }, ['first', 'last']);
    if (!this.errors.check()) return;
    // The id decides three things. With the id `12`, `client_id: '12'` is sent and the message
    // says "changed". With no id, spreading the empty value adds no key, the message says "added",
    // and `adds` names what is being created.
    const saved = await this.#writes.runWrite({
      send: () =>
        this.#records.saveFamilyAccount({
          parent_client_id: this.parentClientId(),
          first,
          last,
          family_member_relationship,
          ...(id && { client_id: id }),
        }),
      ok: `Account successfully ${id ? 'changed' : 'added'}`,
      refused: 'Unable to save account',
      ...(!id && { adds: 'family member' }),
    });
    // After a failed write the popup stays open with everything the user typed, ready for another
    // try.
    if (saved) await this.handle.dismiss({ dismissed: true, isChanges: true });
  }
}
