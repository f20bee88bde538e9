/*
 * Shows one assessment, handed over in the navigation state, in four tabs. The assessment is a
 * signal from which the height, blood pressure, body fat method and the rows of the tabs are
 * computed, so replacing it updates them together. Two actions start here: calculating the BMI,
 * which puts a new model into that signal, and editing the client's own record in a modal, which
 * updates `own` instead.
 */
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { createOutline } from 'ionicons/icons';
import { LoaderService } from '@core/feedback/loader.service';
import { ModalService } from '@core/feedback/modal.service';
import { BasePage } from '@core/page/base-page';
import { DateTimePipe } from '@core/pipes/date-time.pipe';
import { PlainDirective } from '@core/pipes/plain.directive';
import { roundMoney } from '@core/records/money';
import { alertCircleOutline, helpCircleOutline } from '@core/ui/first-icons';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { AssessmentModel } from '../assessment.model';
import { BmiService } from '../bmi.service';
import { methodOf } from '../body-fat-methods';
import { EditClientInfoModal } from '../edit-client-info.component';
import { type Value, waistToHip } from '../measures';
import { ownClient } from '../own-client';

addIcons({ alertCircleOutline, createOutline, helpCircleOutline });

/**
 * `as const` keeps the keys as literal types, from which the type of `tab` is derived. A key
 * without a case of its own in `facts` shows the custom fields.
 */
const TABS = [
  { key: 'info', title: 'Basic Info' },
  { key: 'girth', title: 'Girth' },
  { key: 'folds', title: 'Skin Folds' },
  { key: 'customs', title: 'Custom Fields' },
] as const;

type Fact = readonly [label: string | undefined, value: Value];

/** Shows an assessment to the client. */
@Component({
  selector: 'app-my-assessment',
  imports: [
    DateTimePipe,
    HelpTipDirective,
    IonContent,
    IonIcon,
    PageHeaderComponent,
    PlainDirective,
    SegmentComponent,
  ],
  templateUrl: './my-assessment.page.html',
  styleUrl: './my-assessment.page.css',
})
export default class MyAssessmentPage extends BasePage {
  readonly #bmi = inject(BmiService);
  readonly #loader = inject(LoaderService);
  readonly #modal = inject(ModalService);
  readonly #navParams = inject(NavParamsService);

  protected readonly tabs = TABS;
  protected readonly tab = signal<(typeof TABS)[number]['key']>('info');
  protected readonly own = ownClient();
  protected readonly assessment = signal(new AssessmentModel());
  protected readonly method = computed(() => methodOf(this.assessment()));
  readonly #isBmiTried = signal(false);
  /**
   * Empty until the first attempt to calculate, so the client isn't told about missing
   * measurements before asking for a BMI. After that it follows the assessment.
   */
  protected readonly missingForBmi = computed(() =>
    this.#isBmiTried() ? this.#bmi.missing(this.assessment()) : [],
  );
  protected readonly content = viewChild.required(IonContent);

  protected readonly height = computed(() => {
    const { mea_imperial, height, height_f, height_i } = this.assessment();
    if (!mea_imperial) return height;
    // One missing part counts as 0: 6 feet without inches gives "6 foot 0 inches", while 5 and 1
    // give "5 foot 1 inch". Null means that neither part was filled in.
    return height_f || height_i
      ? `${height_f ?? 0} foot ${height_i ?? 0} ${height_i === 1 ? 'inch' : 'inches'}`
      : null;
  });
  protected readonly pressure = computed(() => {
    const { bp, bp_denominator } = this.assessment();
    // A dash stands in for one missing half, as in "120 / –". Null if both are missing.
    return bp || bp_denominator ? `${bp ?? '–'} / ${bp_denominator ?? '–'}` : null;
  });

  /** The rows of all tabs except the first. */
  protected readonly facts = computed<readonly Fact[]>(() => {
    const { girth, folds, customs, folds_skin_total, folds_skin_average } = this.assessment();
    const named = (entries: readonly { readonly name?: string; readonly value?: Value }[]) =>
      entries.map(({ name, value }): Fact => [name, value]);
    switch (this.tab()) {
      case 'girth':
        // A waist of 80 and a hip of 95 give 0.842, shown as 0.84. Without a hip measurement the
        // ratio is 0.
        return [...named(girth), ['WHR', roundMoney(waistToHip(girth))]];
      case 'folds':
        return [
          ...named(folds),
          ['Skin Fold Total', folds_skin_total],
          ['Skin Fold Average', folds_skin_average],
        ];
      default:
        return named(customs);
    }
  });

  ngOnEnter(): void {
    // The state is null when nothing was handed over. Without an assessment there is nothing to
    // show, so the page goes back before loading the client.
    const { assessment } = (this.#navParams.state ?? {}) as { readonly assessment?: AssessmentModel };
    if (!assessment) {
      this.#navParams.backRouter();
      return;
    }
    this.assessment.set(assessment);
    void this.own.load();
  }

  protected async onCalculateBMI(): Promise<void> {
    // Set before the calculation, so that missing measurements are listed even if no BMI comes
    // back.
    this.#isBmiTried.set(true);
    const submitted = this.assessment();
    const bmi = await this.#bmi.calculate(submitted);
    // Compares the objects themselves: if another assessment was set during the wait, the result
    // belongs to the old one and is dropped. The BMI goes into a new model because a signal
    // doesn't notify its readers when the same object is changed in place.
    if (bmi !== undefined && this.assessment() === submitted)
      this.assessment.set(new AssessmentModel({ ...submitted, bmi }));
  }

  protected async openEditClientInfo(): Promise<void> {
    // Loads the record again, even though `ngOnEnter` has requested it, because that request may
    // have failed or still be running. The modal then edits a whole record and not just the
    // session's few fields.
    const client = await this.#loader.duringVisit(() => this.own.load());
    if (!client) return;
    const changed = await this.#modal.openModal(EditClientInfoModal, { client }, 'modal-popup');
    // Shows the edited client at once, without another request. Closing the modal without a result
    // leaves the client as it was.
    if (changed) this.own.changed(changed.client);
  }
}
