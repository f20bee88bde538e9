/*
 * Lets clients edit five free texts of their own record. Loading and saving are inherited from
 * `OwnInfoPage`, and this page adds the handles in `texts`, which the template binds to one
 * textarea each.
 */
import { Component } from '@angular/core';
import { fields } from '@core/records/fields';
import { PersonalInfoModel } from '@core/session/personal-info.model';
import { FORM } from '@core/ui/form';
import { RecordFrameComponent } from '@core/ui/record-frame/record-frame.component';
import { OwnInfoPage } from '../own-info-page';

/** A client's goals, health and plans. */
@Component({
  selector: 'app-my-personal-info',
  imports: [FORM, RecordFrameComponent],
  template: `
    <app-record-frame title="Personal Info" [page]="this">
      @for (text of texts; track text.label) {
        <app-field [label]="text.label">
          <textarea rows="3" [(ngModel)]="text.value"></textarea>
        </app-field>
      }
    </app-record-frame>
  `,
  styles: `
    textarea {
      min-height: 72px;
    }
  `,
})
export default class PersonalInfoPage extends OwnInfoPage {
  readonly name = 'personal info';
  protected override readonly draftId = 'personal-info';
  protected readonly emptyRecord = new PersonalInfoModel();
  readonly #info = fields(this.record);
  /**
   * Another entry here is enough to show another textarea. Labels must stay unique, because the
   * template tracks the fields by them. Each `value` writes into `record`, which the inherited
   * `write` stores.
   */
  protected readonly texts = [
    { label: 'Goals', value: this.#info.goals },
    { label: 'Injuries', value: this.#info.injuries },
    { label: 'Medical conditions', value: this.#info.medical_conditions },
    { label: 'Plan', value: this.#info.plan },
    { label: 'Nutrition', value: this.#info.nutrition },
  ];
}
