import { Directive, computed, model } from '@angular/core';
import { fields } from '@core/records/fields';
import { type ClientAreaForm, turned } from './client-area-form';

/** Base of the parts of the client area's long form: `<app-class-rules [(form)]="form" />`. */
@Directive()
export abstract class AreaSection {
  readonly form = model.required<ClientAreaForm>();
  protected readonly data = fields(this.form);
  protected readonly source = computed(() => this.form().source);

  /** For switches from which something follows. */
  protected turn(name: keyof ClientAreaForm, isOn: boolean): void {
    this.form.update((form) => turned(form, name, isOn));
  }
}
