/*
 * Draws each question of the form inside an item and passes every edit back to the form as a whole
 * new record, addressed by its place. Tracking by index matters here: an edit replaces the record,
 * so tracking by the record itself would rebuild the field while the client is typing.
 */
import { Component, input } from '@angular/core';
import { ItemComponent } from '@core/ui/controls/item.component';
import { Question } from './question.component';
import type { QuestionForm } from './question-form';

/** The questions of a `QuestionForm`, for the client to fill in. */
@Component({
  selector: 'app-question-list',
  imports: [ItemComponent, Question],
  template: `
    @for (question of form().questions(); track $index) {
      <app-item-component
        [class]="question.type"
        [isDisableActions]="true"
        [isError]="question.isInValidAnswer ?? false"
      >
        <question
          [question]="question"
          [index]="$index"
          [isDisabled]="false"
          [isInvalid]="question.isInValidAnswer ?? false"
          (questionChange)="form().change($index, $event)"
        />
      </app-item-component>
    }
  `,
  styles: `
    :host {
      display: block;
    }

    /* Headings and paragraphs have no line below them. */
    app-item-component:is(.header, .paragraph)::after {
      content: none;
    }

    app-item-component.header {
      margin-top: 12px;
    }

    app-item-component.header + .paragraph {
      margin-top: -18px;
    }
  `,
})
export class QuestionListComponent {
  /**
   * The caller's own instance, not a copy, so its `check()` and `answers()` see what was entered
   * here.
   */
  readonly form = input.required<QuestionForm>();
}
