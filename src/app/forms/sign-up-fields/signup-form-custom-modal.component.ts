/*
 * Loads the sign-up fields and the client area settings together, lets the user edit a copy of the
 * choices, and saves them merged with what the server holds by then. The fixed fields are shown
 * first, and the loaded rows replace them. Edits go through the edited form and never touch the
 * loaded rows. A successful save closes the modal.
 */
import { Component, inject, signal, viewChild } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { MergeService } from '@core/data/merge.service';
import { payloadOf } from '@core/data/read-reply';
import { LoaderService } from '@core/feedback/loader.service';
import { injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { ClientAreaSettingsModel, TcDisplayPlace } from '@core/people/client-area-settings.model';
import { ClientAreaService } from '@core/people/client-area.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { FieldComponent } from '@core/ui/field/field.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { TcControl } from '@core/ui/terms/tc-control.component';
import { FIXED_FIELDS, type SignUpField, choicesIn, toSignUpFields, toStoredFields } from './sign-up-field';

/** Selects the fields of the clients' sign-up form, and shows a preview of it. */
@Component({
  selector: 'app-signup-form-custom-modal',
  imports: [
    FieldComponent,
    ModalFrameComponent,
    PlainDirective,
    RetryComponent,
    SaveFooterComponent,
    SegmentComponent,
    TcControl,
  ],
  templateUrl: './signup-form-custom-modal.component.html',
  styleUrl: './signup-form-custom-modal.component.css',
})
export class SignupFormCustomModal {
  readonly #area = inject(ClientAreaService);
  readonly #merges = inject(MergeService);

  readonly handle = injectModal();
  protected readonly tabs = [
    { key: 'FORM_FIELDS', title: 'Fields' },
    { key: 'FORM_PREVIEW', title: 'Preview' },
  ] as const;
  protected readonly tab = signal<'FORM_FIELDS' | 'FORM_PREVIEW' | null>('FORM_FIELDS');
  protected readonly frame = viewChild.required(ModalFrameComponent);
  /** Used by the terms in the preview. */
  protected readonly settings = signal<ClientAreaSettingsModel | null>(null);
  /** Must load before saving, as the business's selected fields would be lost otherwise. */
  protected readonly fields = new Choices<SignUpField>('sign-up fields', () => this.#read());
  /**
   * Both callbacks are arrow functions, so `save`, which is initialised further down, is looked up
   * only when it's called.
   */
  protected readonly edited = new EditedForm('sign-up form', {
    opened: () => ({ fields: this.fields.rows() }),
    save: () => this.save(),
  });

  constructor() {
    // Gives the form its fixed rows until the first load has finished.
    this.fields.rows.set(FIXED_FIELDS);
    void inject(LoaderService).during(this.fields.load);
  }

  protected change({ key }: SignUpField, change: Partial<SignUpField>): void {
    // Builds a new list with a new object for the changed field, so the opened rows stay as they
    // were for the comparison when saving.
    this.edited.form.update(({ fields }) => ({
      fields: fields.map((field) => (field.key === key ? { ...field, ...change } : field)),
    }));
  }

  protected readonly save = async (): Promise<void> => {
    const { fields } = this.edited.form();
    const saved = await this.#merges.save({
      form: this.edited,
      opened: choicesIn(this.edited.opened().fields),
      typed: choicesIn(fields),
      // Reads the server again when saving, so that the merge can tell the user's changes from
      // those of others. This also refreshes the settings of the preview.
      read: async () => choicesIn(await this.#read()),
      // The keys and their order come from this form. The merge result only overrides `value` and
      // `mandatory`, and a key that it lacks keeps the settings typed here.
      send: ({ chosen }) =>
        this.#area.saveCustomSignupFields(
          toStoredFields(fields.map((field) => ({ ...field, ...chosen[field.key] }))),
        ),
      rule: 'result',
      ok: 'Settings have been saved!',
    });
    // The modal stays open if nothing was saved, so the user's choices aren't lost.
    if (saved) void this.handle.dismiss();
  };

  /**
   * Used for the first load and again by the merge. Both requests run at the same time, and if
   * either fails, the whole read fails and no fields are returned.
   */
  async #read(): Promise<readonly SignUpField[]> {
    const [fields, reply] = await Promise.all([
      lastValueFrom(this.#area.getCustomSignupFields()),
      lastValueFrom(this.#area.getClientAreaSettings()),
    ]);
    const settings = new ClientAreaSettingsModel(payloadOf<object>(reply));
    this.settings.set(settings);
    // The settings decide whether the terms are a field at all, which is why the fields can't be
    // built from the first reply alone.
    return toSignUpFields(fields, settings.terms_conditions_options.includes(TcDisplayPlace.CLIENT_SIGNUP));
  }
}
