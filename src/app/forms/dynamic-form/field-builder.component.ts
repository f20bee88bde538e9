/*
 * Connects one field of a dynamic form to its control. The component holds no value: the control
 * is found by the field's name in the form group passed in, the getters read its state on each
 * access, and `write` puts markup into the same control.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, type TemplateRef, input } from '@angular/core';
import { type AbstractControl, type FormGroup, ReactiveFormsModule } from '@angular/forms';
import { FieldComponent } from '@core/ui/field/field.component';
import { RichTextComponent } from '@core/ui/rich-text/rich-text.component';
import type { DynamicField } from './dynamic-field';

/** A field of a `dynamic-form-builder`, with its label and error message. */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- part of `dynamic-form-builder`
  selector: 'field-builder',
  imports: [FieldComponent, NgTemplateOutlet, ReactiveFormsModule, RichTextComponent],
  templateUrl: './field-builder.component.html',
  styles: `
    fieldset {
      padding: 11px 0 0;
      margin: 0;
      border: 0;
    }

    legend {
      float: left;
      width: 100%;
      padding: 0 var(--side);
      color: var(--text-2);
      font: 700 13px/18px var(--ion-font-family);
    }

    .star,
    .fault {
      color: var(--danger);
    }

    .fault {
      margin: 4px var(--side) 0;
      font-size: 14px;
      line-height: 19px;
    }
  `,
})
export class FieldBuilder {
  readonly field = input.required<DynamicField>();
  readonly form = input.required<FormGroup>();
  /** A template to wrap the field in. It receives the field as a template. */
  readonly container = input<TemplateRef<unknown> | null>(null);

  /**
   * The field's name must be a key of the group, as it is if both come from the same list. For
   * checkboxes this is a group, not a single control.
   */
  get control(): AbstractControl {
    return this.form().controls[this.field().name];
  }

  get isValid(): boolean {
    return this.control.valid;
  }

  get isDirty(): boolean {
    return this.control.dirty;
  }

  /**
   * An empty required field is invalid from the start but shows no error until it has been
   * changed.
   */
  protected get hasError(): boolean {
    return this.isDirty && !this.isValid;
  }

  protected write(markup: string | null | undefined): void {
    this.control.setValue(markup ?? '');
    // `setValue` doesn't mark the control as dirty, so without this `hasError` would stay false.
    this.control.markAsDirty();
  }
}
