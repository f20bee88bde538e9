import { Directive, type WritableSignal, computed, inject } from '@angular/core';
import { fields } from '@core/records/fields';
import { type ClientAreaForm, turned } from './client-area-form';

/** The one record that all parts of the page change, each at once: copies of it would undo what another part has just set. */
export abstract class ClientAreaRecord {
  abstract readonly record: WritableSignal<ClientAreaForm>;
}

/** Base of the parts of the client area's long form. */
@Directive()
export abstract class AreaSection {
  readonly #form = inject(ClientAreaRecord).record;
  protected readonly data = fields(this.#form);
  protected readonly source = computed(() => this.#form().source);

  /** For switches from which something follows. */
  protected turn(name: keyof ClientAreaForm, isOn: boolean): void {
    this.#form.update((form) => turned(form, name, isOn));
  }
}
