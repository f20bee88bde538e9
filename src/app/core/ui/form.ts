import { FormsModule } from '@angular/forms';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SafePipe } from '@core/pipes/safe.pipe';
import { DateControl } from './controls/date-control.component';
import { NumberControl } from './controls/number-control.component';
import { ChoiceFieldComponent } from './field/choice-field.component';
import { RadioChoicesComponent } from './field/radio-choices.component';
import { FieldValueDirective } from './field/field-value.directive';
import { FieldComponent } from './field/field.component';
import { LimitFieldComponent } from './field/limit-field.component';
import { LinkFieldComponent } from './field/link-field.component';
import { SwitchFieldComponent } from './field/switch-field.component';

// The compiler imports each part from the file that exports `FORM`.
export { PlainDirective, SafePipe };
export { DateControl, NumberControl };
export {
  ChoiceFieldComponent,
  RadioChoicesComponent,
  FieldComponent,
  FieldValueDirective,
  LimitFieldComponent,
  LinkFieldComponent,
  SwitchFieldComponent,
};

/**
 * Everything that forms are made of. Add it to the `imports` of a component; parts that aren't used don't get into the
 * bundle.
 */
export const FORM = [
  ChoiceFieldComponent,
  RadioChoicesComponent,
  DateControl,
  FieldComponent,
  FieldValueDirective,
  FormsModule,
  LimitFieldComponent,
  LinkFieldComponent,
  NumberControl,
  PlainDirective,
  SafePipe,
  SwitchFieldComponent,
] as const;
