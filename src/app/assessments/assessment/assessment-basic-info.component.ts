/*
 * Edits the general values of an assessment and calculates body fat and BMI on request. The
 * assessment and the client are two-way signals shared with the parent, so a result written
 * through the form reaches the parent as well. Body fat is worked out at once from the assessment
 * alone, while the BMI is awaited and may arrive after further typing. Each calculation has a flag
 * for a first attempt, which holds back its hints until the user has asked for a result.
 */
import { Component, computed, inject, input, model, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline } from 'ionicons/icons';
import { ModalService } from '@core/feedback/modal.service';
import { ClientModel } from '@core/people/client.model';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { alertCircleOutline, chevronExpand, helpCircleOutline } from '@core/ui/first-icons';
import { FORM } from '@core/ui/form';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { type AssessmentModel, labelOf } from '../assessment.model';
import { bodyFat, isGenderMissing, missingFolds } from '../body-fat';
import { BmiService } from '../bmi.service';
import { METHODS, methodOf } from '../body-fat-methods';
import { EditClientInfoModal } from '../edit-client-info.component';
import { NextFieldDirective } from './next-field.directive';

addIcons({ alertCircleOutline, chevronExpand, createOutline, helpCircleOutline });

/** The general measurements, such as weight, height, BMI, body fat and blood pressure. */
@Component({
  selector: 'app-assessment-basic-info-component',
  imports: [FORM, HelpTipDirective, IonIcon, NextFieldDirective],
  templateUrl: './assessment-basic-info.component.html',
  styleUrl: './assessment-basic-info.component.css',
})
export class AssessmentBasicInfoComponent {
  readonly #bmi = inject(BmiService);
  readonly #modal = inject(ModalService);

  readonly assessment = model.required<AssessmentModel>();
  readonly client = model.required<ClientModel>();
  readonly isDateWrong = input(false);
  readonly hasPrevious = input(false);
  readonly usePreviousAssessment = output<void>();

  /**
   * Built on the assessment signal, so that a method can set a single field, such as the body fat,
   * without replacing the record itself.
   */
  protected readonly form = fields(this.assessment);
  protected readonly today = toDay(now());
  protected readonly genders = ClientModel.GENDER_ARRAY;
  protected readonly methods = METHODS;
  protected readonly method = computed(() => methodOf(this.assessment()));

  /** Missing values are only listed after the first attempt to calculate. */
  readonly #isFatTried = signal(false);
  /**
   * Never reset, so after the first attempt the list of missing values keeps following the input.
   */
  readonly #isBmiTried = signal(false);
  protected readonly isGenderWrong = computed(() => this.#isFatTried() && isGenderMissing(this.assessment()));
  /**
   * Depends on the current assessment, so the text disappears by itself as soon as the input gives
   * a result. Missing folds are named first and the gender last. If nothing is missing but there
   * is still no result, the values themselves are blamed.
   */
  protected readonly fatError = computed(() => {
    if (!this.#isFatTried() || bodyFat(this.assessment()) !== null) return '';
    const missing = [
      ...missingFolds(this.assessment()).map(labelOf),
      ...(this.isGenderWrong() ? ['Gender'] : []),
    ];
    return missing.length
      ? `To calculate the body fat %, first enter data for skin folds: ${missing.join(', ')}`
      : "These skin folds don't give a valid body fat %. Please check them and the client's age.";
  });
  protected readonly missingForBmi = computed(() =>
    this.#isBmiTried() ? this.#bmi.missing(this.assessment()) : [],
  );

  /**
   * A failed calculation leaves the body fat as it was and turns the hints on. A successful one
   * turns them off again, so clearing a fold afterwards shows no error until the next attempt.
   */
  protected openCalculateBodyFat(): void {
    const fat = bodyFat(this.assessment());
    this.#isFatTried.set(fat === null);
    if (fat !== null) this.form.fat.set(fat);
  }

  /**
   * Forgets the last attempt, so that the user isn't shown errors for the new method before trying
   * it.
   */
  protected changeMethod(method: string): void {
    this.#isFatTried.set(false);
    this.form.fat_method.set(method);
  }

  protected async onCalculateBMI(): Promise<void> {
    this.#isBmiTried.set(true);
    // Kept from before the wait, because the signal may hold another assessment by the time the
    // result arrives. An undefined result leaves the BMI untouched.
    const submitted = this.assessment();
    const bmi = await this.#bmi.calculate(submitted);
    // Ignore the result if the weight or height has changed since.
    if (bmi !== undefined && this.#bmi.isSame(submitted, this.assessment())) this.form.bmi.set(bmi);
  }

  protected async openEditClientInfo(): Promise<void> {
    const changed = await this.#modal.openModal(
      EditClientInfoModal,
      { client: this.client() },
      'modal-popup',
    );
    if (!changed) return;
    this.client.set(changed.client);
    // The body fat calculation is given only the assessment, not the client, so a changed age has
    // to be copied there too.
    this.form.clientAge.set(changed.client.age);
  }
}
