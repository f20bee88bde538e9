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
 * One question of a client form, with what it takes to answer it. It is read-only unless told otherwise; questions to
 * fill in come from a `QuestionForm`.
 */
@Component({
  // eslint-disable-next-line @angular-eslint/component-selector -- a plain word, as the questions' own records have it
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

  /** Unlike the place in the form, it is the only one when two forms are open. */
  protected readonly id = `question-${++count}`;
  protected readonly shown = computed(() =>
    this.isDisabled() ? startQuestion(this.question(), true) : this.question(),
  );
  /** A single box has the question beside it. */
  protected readonly hideLabel = computed(() => this.shown().type === 'checkbox');
  protected readonly help = computed(() => this.shown().description || this.shown().helpText || '');
  protected readonly text = computed(() => [this.shown().userData ?? ''].flat().join(', '));
  /** The business's own words between the questions. */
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

  /** Answers with the signs of a number alone, but as they were typed: "8-10" and "12,5" say something too. */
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

  /** Links in the texts leave the app, which would otherwise be replaced. */
  protected onLabelClick(event: Event): void {
    const link = (event.target as Element).closest('a');
    if (!link) return;
    event.preventDefault();
    openExternal(link.getAttribute('href'));
  }
}
