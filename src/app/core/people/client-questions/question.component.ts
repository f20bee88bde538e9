import { Component, computed, inject, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircle, chevronExpand, helpCircleOutline } from 'ionicons/icons';
import { openExternal } from '@core/device/open-external';
import { ToastService } from '@core/feedback/toast.service';
import { SafePipe } from '@core/pipes/safe.pipe';
import { plainDigits } from '@core/records/numbers';
import { DateControl } from '@core/ui/controls/date-control.component';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { GivenAnswerComponent } from './given-answer.component';
import { type QuestionRecord, startQuestion } from './question';

addIcons({ alertCircle, chevronExpand, helpCircleOutline });

const TEXTS = ['header', 'paragraph'];
const WITH_FIELD = ['text', 'textarea', 'number', 'select'];
let count = 0;

/**
 * A question of the client form, with a field to answer it. It is read-only by default. To fill in a form,
 * use `app-question-list` instead.
 */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- the form editor's elements have fixed names
  selector: 'question',
  imports: [DateControl, FormsModule, GivenAnswerComponent, HelpTipDirective, IonIcon, SafePipe],
  templateUrl: './question.component.html',
  styleUrl: './question.component.css',
  host: {
    '[class.invalid]': 'isInvalid()',
    '[class.read]': 'isDisabled()',
    '(click)': 'onLabelClick($event)',
  },
})
export class Question {
  readonly #toast = inject(ToastService);

  readonly question = model.required<QuestionRecord>();
  readonly isDisabled = input(true);
  readonly isInvalid = input(false);
  readonly index = input(0);

  /** Unique even if two forms are open, unlike the index. */
  protected readonly id = `question-${++count}`;
  protected readonly shown = computed(() =>
    this.isDisabled() ? startQuestion(this.question(), true) : this.question(),
  );
  /** The label of a single check box is the question itself. */
  protected readonly hideLabel = computed(() => this.shown().type === 'checkbox');
  protected readonly help = computed(() => this.shown().description || this.shown().helpText || '');
  protected readonly text = computed(() => [this.shown().userData ?? ''].flat().join(', '));
  /** A heading or paragraph between the questions. */
  protected readonly isText = computed(() => TEXTS.includes(this.shown().type ?? ''));
  protected readonly fieldId = computed(() => {
    const { type = '' } = this.shown();
    if (this.isDisabled()) return null;
    if (type === 'date') return `question-date-${this.index()}`;
    return WITH_FIELD.includes(type) ? this.id : null;
  });

  protected answer(userData: string): void {
    this.question.update((question) => ({ ...question, userData }));
  }

  /** Only allows characters used in numbers, but keeps entries such as "8-10" and "12,5" as typed. */
  protected answerNumber(field: HTMLInputElement): void {
    const typed = plainDigits(field.value).replace(/[^\d\s.,+-]/g, '');
    if (field.value && !typed) this.#toast.danger('Please enter a number');
    field.value = typed;
    this.answer(typed);
  }

  protected choose(answers: string): void {
    this.question.update((question) => ({ ...question, answers }));
  }

  protected tick(place: number, selected: boolean): void {
    this.question.update((question) => ({
      ...question,
      values: question.values?.map((option, at) => (at === place ? { ...option, selected } : option)),
    }));
  }

  /** Opens links outside the app instead of replacing it. */
  protected onLabelClick(event: Event): void {
    const link = (event.target as Element).closest('a');
    if (!link) return;
    event.preventDefault();
    openExternal(link.getAttribute('href'));
  }
}
