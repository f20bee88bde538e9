import { Directive, type WritableSignal, computed, inject } from '@angular/core';
import { fields } from '@core/records/fields';
import { type ClientAreaForm, withSwitch } from './client-area-form';

/**
 * The record that all sections edit. They share it, as separate copies would overwrite each other's changes.
 */
export abstract class ClientAreaRecord {
  abstract readonly record: WritableSignal<ClientAreaForm>;
}

/** Base of the sections of the client area settings. */
@Directive()
export abstract class AreaSection {
  readonly #form = inject(ClientAreaRecord).record;
  protected readonly data = fields(this.#form);
  protected readonly source = computed(() => this.#form().source);

  /** For switches that change other fields too. */
  protected setSwitch(name: keyof ClientAreaForm, isOn: boolean): void {
    this.#form.update((form) => withSwitch(form, name, isOn));
  }
}
