/*
 * Shows one saved answer in a form that depends on the question's type: the label for a select, a
 * formatted date, and otherwise a list of options or plain text. Everything is computed from the
 * `question` input. In the default case `options` decides: null means text, a list means check
 * marks.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmark, squareOutline } from 'ionicons/icons';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { plainMarkup } from '@core/records/markup';
import { type QuestionRecord, isTicked } from './question';

// Registered under their camel-case names; the template refers to `squareOutline` as
// `square-outline`.
addIcons({ checkmark, squareOutline });

/** A saved answer, read-only. In a list of options, the selected ones come first. */
@Component({
  selector: 'app-given-answer',
  imports: [DateTimePipe, IonIcon, SafePipe],
  template: `
    @switch (question().type) {
      @case ('select') {
        <span class="text" [innerHTML]="chosenLabel() | safe"></span>
      }
      @case ('date') {
        <span class="text">{{ text() && (text() | dateTime) }}</span>
      }
      @default {
        @if (options(); as options) {
          <ul>
            @for (option of options; track $index) {
              <li [class.chosen]="option.isChosen">
                @if (option.isChosen) {
                  <ion-icon name="checkmark" aria-label="Selected" />
                } @else {
                  <ion-icon name="square-outline" aria-label="Not selected" />
                }
                <span [innerHTML]="option.label | safe"></span>
              </li>
            }
          </ul>
        } @else {
          <span class="text">{{ text() }}</span>
        }
      }
    }
  `,
  styles: `
    :host {
      display: block;
      margin-top: 2px;
      user-select: text;
    }

    .text,
    .chosen {
      color: var(--text);
      font: 400 17px/24px var(--ion-font-family);
    }

    .text {
      white-space: pre-wrap;
    }

    ul {
      display: flex;
      flex-wrap: wrap;
      gap: 0 16px;
      padding: 0;
      margin: 0;
      color: var(--text-2);
      font: 400 14px/22px var(--ion-font-family);
      list-style: none;
    }

    li {
      display: flex;
      gap: 6px;
    }

    .chosen {
      flex: 0 0 100%;
    }

    li span {
      min-width: 0;
    }

    ion-icon {
      flex: none;
      margin: 3px 0 0 -2px;
      font-size: 18px;
    }

    .chosen ion-icon {
      color: var(--green-ink);
    }
  `,
})
export class GivenAnswerComponent {
  readonly question = input.required<QuestionRecord>();

  /**
   * `userData` may be a single value or a list, and `flat()` treats both alike: `['a', 'b']` gives
   * "a, b", `'a'` gives "a", and a missing answer gives an empty text.
   */
  protected readonly text = computed(() => [this.question().userData ?? ''].flat().join(', '));
  /**
   * An answer that is no longer among the options has no label, so its value is shown instead. It
   * goes through `plainMarkup` because the template inserts the result as markup.
   */
  protected readonly chosenLabel = computed(() => {
    const { answers, values } = this.question();
    return values?.find(({ value }) => value === answers)?.label ?? plainMarkup(answers);
  });
  /** Null if the answer was typed. The label of a single check box is the question itself. */
  protected readonly options = computed(() => {
    // For a radio group with the values a, b and c and the answer b, the result is b, a, c: the
    // sort is stable, so the rest keep the form's order.
    const question = this.question();
    const { type, label, answers, values } = question;
    // Typed answers end here. A radio group without values continues and gives an empty list, not
    // null, so the template shows no text for it.
    if (type !== 'radio-group' && !isTicked(question)) return null;
    return (values ?? [])
      .map((option) => ({
        label: type === 'checkbox' ? label : option.label,
        // For radio groups, `selected` is the business's default, not the answer.
        isChosen: isTicked(question) ? Boolean(option.selected) : option.value === answers,
      }))
      .sort((a, b) => Number(b.isChosen) - Number(a.isChosen));
  });
}
