import { Component, type TemplateRef, computed, input, output, untracked } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { type DynamicField, toFormGroup } from './dynamic-field';
import { FieldBuilder } from './field-builder.component';

/** A form built from a list of fields. Later changes to the list have no effect on its controls. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the form editor's elements have fixed names
  selector: 'dynamic-form-builder',
  imports: [FieldBuilder, ReactiveFormsModule],
  template: `
    <form class="form-group" [formGroup]="form()" (ngSubmit)="onSubmit.emit(form().value)">
      @for (field of fields(); track field.name) {
        <field-builder [field]="field" [form]="form()" [container]="containerTemplate()" />
      }
    </form>
  `,
})
export class DynamicFormBuilder {
  readonly fields = input<readonly DynamicField[]>([]);
  readonly containerTemplate = input<TemplateRef<unknown> | null>(null);
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix -- the form's own submit event bubbles up here too
  readonly onSubmit = output<Readonly<Record<string, unknown>>>();

  protected readonly form = computed(() => toFormGroup(untracked(this.fields)));

  /** The values by field name. */
  get values(): Readonly<Record<string, unknown>> {
    return this.form().getRawValue() as Readonly<Record<string, unknown>>;
  }
}
