import { FormControl, FormGroup, type ValidatorFn } from '@angular/forms';

interface FieldOption {
  /** The option's value, or the name of its checkbox. */
  readonly key: string;
  readonly label: string;
  /** Whether the checkbox is ticked at first. */
  readonly value?: boolean;
}

/** A field of a `dynamic-form-builder`. */
export interface DynamicField {
  readonly type: 'text' | 'dropdown' | 'checkbox' | 'radio' | 'toggle' | 'editor';
  readonly name: string;
  readonly label: string;
  readonly value?: unknown;
  readonly validate?: ValidatorFn | readonly ValidatorFn[];
  /** Only marks the field as required. Add a validator to `validate` too. */
  readonly required?: boolean;
  readonly placeholder?: string;
  readonly multiline?: boolean;
  readonly options?: readonly FieldOption[];
}

/** Creates a control for each field. Checkboxes get a group with a control for each option. */
export function toFormGroup(fields: readonly DynamicField[]): FormGroup {
  return new FormGroup(
    Object.fromEntries(
      fields.map(({ type, name, value = '', validate = [], options = [] }) => {
        if (type !== 'checkbox') return [name, new FormControl(value, [validate].flat())];
        const checkboxes = options.map((option) => [option.key, new FormControl(option.value ?? false)]);
        return [name, new FormGroup(Object.fromEntries(checkboxes), [validate].flat())];
      }),
    ),
  );
}
