import { FormControl, FormGroup, type ValidatorFn } from '@angular/forms';

interface FieldOption {
  /** The option's value, or the name of its tick. */
  readonly key: string;
  readonly label: string;
  /** Whether it is ticked at first, where several can be. */
  readonly value?: boolean;
}

/** One field of a form that is made from a list. */
export interface DynamicField {
  readonly type: 'text' | 'dropdown' | 'checkbox' | 'radio' | 'toggle' | 'editor';
  readonly name: string;
  readonly label: string;
  readonly value?: unknown;
  readonly validate?: ValidatorFn | readonly ValidatorFn[];
  /** Marks it; `validate` is what refuses. */
  readonly required?: boolean;
  readonly placeholder?: string;
  readonly multiline?: boolean;
  readonly options?: readonly FieldOption[];
}

/** A control for each field; for ticks a group with a control for each option. */
export function toFormGroup(fields: readonly DynamicField[]): FormGroup {
  return new FormGroup(
    Object.fromEntries(
      fields.map(({ type, name, value = '', validate = [], options = [] }) => {
        if (type !== 'checkbox') return [name, new FormControl(value, [validate].flat())];
        const ticks = options.map((option) => [option.key, new FormControl(option.value ?? false)]);
        return [name, new FormGroup(Object.fromEntries(ticks), [validate].flat())];
      }),
    ),
  );
}
