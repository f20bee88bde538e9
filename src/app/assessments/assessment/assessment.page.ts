/*
 * Opens one client's assessment in an editor whose record is compared with the state at loading.
 * On entry, the client and an optional id are taken from the navigation state, then the
 * assessment, the previous one and the latest client are read together. Saving checks the input,
 * merges it with what the service holds by then, stores a changed gender with the client and goes
 * back. Custom fields are added and removed outside this save, so the page keeps both the record
 * and its opened state in step with them.
 */
import { Component, ElementRef, computed, inject, linkedSignal, signal, viewChild } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { leaveWhenGone } from '@core/data/leave-when-gone';
import { MergeService } from '@core/data/merge.service';
import { OneRecord } from '@core/data/one-record';
import { AlertService } from '@core/feedback/alert.service';
import { EditorPage } from '@core/page/editor-page';
import { EditedForm } from '@core/page/edited-form';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { compare } from '@core/records/objects';
import { AddButtonComponent } from '@core/ui/add-button/add-button.component';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { EditorFrameComponent } from '@core/ui/editor-frame/editor-frame.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import {
  type AssessmentCustomField,
  AssessmentModel,
  type PreviousAssessment,
  TOGETHER,
  draftOf,
  toSave,
  withDraft,
  withPrevious,
} from '../assessment.model';
import { AssessmentService } from '../assessment.service';
import { BodyFatMethod } from '../body-fat';
import { ClientChange } from '../client-change';
import { withoutOutdated } from '../outdated';
import { AssessmentBasicInfoComponent } from './assessment-basic-info.component';
import { AssessmentCustomFieldsComponent } from './assessment-custom-fields.component';
import { AssessmentGirthComponent } from './assessment-girth.component';
import { AssessmentSkinFoldsComponent } from './assessment-skin-folds.component';

/** The client and the assessment to edit, if it isn't a new one. */
interface Opened {
  readonly client: ClientModel;
  readonly id?: string;
}

interface Loaded extends Opened {
  /**
   * The state that edits are compared with. The default method, date and gender are already filled
   * in, so they don't count as changes by themselves.
   */
  readonly stored: AssessmentModel;
  /**
   * Null for an existing assessment, and also if the request for the previous one failed.
   */
  readonly previous: PreviousAssessment | null;
}

const nameOf = (client: ClientModel) => `assessment for ${client.shownName}`;

/**
 * The constant keys also give the tab signal its type, so selecting a tab that isn't listed here
 * doesn't compile.
 */
const TABS = [
  { key: 'info', title: 'Info' },
  { key: 'girth', title: 'Girth' },
  { key: 'folds', title: 'Skin folds' },
  { key: 'customs', title: 'Custom fields' },
] as const;

/**
 * Used for a client without a gender, both on loading and when checking for a change. The two must
 * agree, or an untouched gender would be saved as a new one.
 */
const UNKNOWN = ClientModel.GENDER_ARRAY[0];

/** Adds, changes or removes a client's assessment. */
@Component({
  selector: 'app-assessment',
  imports: [
    AddButtonComponent,
    AssessmentBasicInfoComponent,
    AssessmentCustomFieldsComponent,
    AssessmentGirthComponent,
    AssessmentSkinFoldsComponent,
    EditorFrameComponent,
    RetryComponent,
    SegmentComponent,
    SkeletonComponent,
  ],
  templateUrl: './assessment.page.html',
  styles: `
    app-add-button {
      --floor: 0px;
    }
  `,
})
export default class AssessmentPage extends EditorPage {
  readonly #alert = inject(AlertService);
  readonly #amounts = inject(TypedAmounts);
  readonly #assessments = inject(AssessmentService);
  readonly #change = inject(ClientChange);
  readonly #clients = inject(ClientService);
  readonly #merges = inject(MergeService);
  protected readonly home = '/tabs/dashboard';

  protected readonly tabs = TABS;
  protected readonly tab = signal<(typeof TABS)[number]['key']>('info');
  /**
   * Holds a blank client until ngOnEnter sets the real one. Loading, the draft's key and saving
   * all take the client and id from here.
   */
  readonly #opened = signal<Opened>({ client: new ClientModel() });
  protected readonly isNew = computed(() => !this.#opened().id);
  protected readonly name = computed(() => `for ${this.#opened().client.shownName}`);

  protected readonly loaded = new OneRecord('assessment', () => this.#read());
  protected readonly measurements = new Choices('field types', () => this.#assessments.getAllMeasurements());
  /**
   * Starts again from the client of each load, but can be set in between, as happens after a
   * changed gender has been saved.
   */
  protected readonly client = linkedSignal(() => this.loaded.record()?.client ?? new ClientModel());
  /** Leaving doesn't ask about unsaved changes, but keeps a draft, as measuring a client is often interrupted. */
  readonly #edited = new EditedForm<AssessmentModel>('assessment', {
    opened: () => this.loaded.record()?.stored ?? new AssessmentModel(),
    // Keeps drafts apart by client and assessment: client 12 gives '12/' for a new assessment and
    // '12/34' for assessment 34.
    recordId: () => `${this.#opened().client.id}/${this.#opened().id ?? ''}`,
    isReady: this.loaded.isLoaded,
    comparedValues: enteredIn,
    name: () => `the ${nameOf(this.#opened().client)}`,
    // Puts the draft on top of the given record instead of replacing it. Inside this function, now
    // is the second parameter and not the imported clock function.
    fit: ({ content, begun }, now) => withDraft(now, new AssessmentModel(draftOf(content, begun))),
  });
  protected readonly record = this.#edited.form;
  /** The last assessment, or null if there is nothing to copy from it. */
  protected readonly previous = computed(() => {
    const { stored, previous } = this.loaded.record() ?? {};
    if (!stored || !previous) return null;
    // Tries the copy on the stored record and offers it only if the entered values would differ.
    // The stored record is used rather than the edited one, so the offer doesn't come and go while
    // the user types.
    return enteredIn(withPrevious(stored, previous)) === enteredIn(stored) ? null : previous;
  });
  /**
   * A missing date is refused like a future one, while today is accepted.
   */
  protected readonly errors = new FieldErrors(() => {
    const { date } = this.record();
    return { date: (!date || date > toDay(now())) && 'Unable to select date in the future' };
  });

  protected readonly frame = viewChild.required(EditorFrameComponent);
  protected readonly customs = viewChild(AssessmentCustomFieldsComponent);
  /**
   * The host element of the same component, in which save looks for invalid numbers. It is
   * undefined while the component isn't in the view, and save then passes null.
   */
  protected readonly customsElement = viewChild<unknown, ElementRef<HTMLElement>>(
    AssessmentCustomFieldsComponent,
    { read: ElementRef },
  );

  constructor() {
    super();
    leaveWhenGone(
      () => [this.loaded],
      () => this.leave(),
    );
  }

  /**
   * Needs a client with an id and an assessment object, which may be empty: an assessment without
   * an id means a new one. If either is missing, it goes back without loading anything.
   */
  ngOnEnter(): Promise<void> | void {
    const { assessment, client } = (this.navParams.state ?? {}) as {
      readonly assessment?: { readonly id?: string };
      readonly client?: ClientModel;
    };
    if (!assessment || !client?.id) {
      this.navParams.backRouter();
      return undefined;
    }
    // Must be set before loading starts, because #read takes the client and id from this signal.
    this.#opened.set({ client, id: assessment.id });
    // Not awaited, since the values can be edited before the units arrive.
    void this.measurements.load();
    return this.loaded.renew();
  }

  async #read(): Promise<Loaded> {
    const { client, id } = this.#opened();
    // The requests run side by side, and only a failed getById fails the load. It is called for a
    // new assessment too, which therefore starts from what the service returns.
    const [assessment, previous, latest] = await Promise.all([
      lastValueFrom(this.#assessments.getById(id)),
      // If this fails, there is just nothing to copy.
      id
        ? null
        : lastValueFrom(this.#assessments.getPreviousAssessmentByClientId(client.id)).catch(() => null),
      this.#clients.getByIdAsync(client.id).catch(() => undefined),
    ]);
    // Falls back to the client from the navigation state if the latest one couldn't be read.
    const person = latest ?? client;
    // Later entries win over the loaded ones. For an existing assessment, the spread of false adds
    // nothing, so its own date is kept. The age and gender come from the client, because the
    // calculations look for them in the assessment.
    const stored = new AssessmentModel({
      ...withMethod(assessment),
      ...(!id && { date: toDay(now()), client_id: client.id }),
      clientAge: person.age,
      clientGender: person.gender || UNKNOWN,
      customs: assessment.customs.toSorted((a, b) => compare(initialOf(a), initialOf(b))),
    });
    return { client: person, id, stored, previous };
  }

  protected async usePrevious(): Promise<void> {
    const previous = this.previous();
    if (!previous) return;
    const message = 'Are you sure you want to set all the same values as the previous record?';
    // The copy is applied to the record as it is when the user answers, not as it was when the
    // question opened.
    if ((await this.#alert.ask({ header: 'Confirmation', message })) === 'yes')
      this.record.update((record) => withPrevious(record, previous));
  }

  /**
   * If the record was opened with custom fields 1 and 2 and only 1 is left, 2 is dropped from the
   * opened state as well. An added field needs no such step, as enteredIn leaves out custom fields
   * without a value.
   */
  protected change(changed: AssessmentModel): void {
    const record = withoutOutdated(this.record(), changed, this.previous());
    const { opened } = this.#edited;
    const isPresent = ({ id }: AssessmentCustomField) => record.customs.some((field) => field.id === id);
    // Removing a custom field is saved at once, so it mustn't count as an unsaved change.
    if (!opened().customs.every(isPresent))
      opened.update(
        (before) => new AssessmentModel({ ...before, customs: before.customs.filter(isPresent) }),
      );
    this.record.set(record);
  }

  /** Needed even though it never asks: the guard applies a number that is still being typed. */
  readonly mayLeave = (): boolean => true;

  protected readonly leave = async (): Promise<void> => {
    // The user may have opened another page while this was being saved.
    if (!this.isOnTop()) return;
    const { client } = this.#opened();
    // Hands the client back with any changes made here. If loading hasn't finished, the signal
    // still holds a blank client, whose id doesn't match, and the one from the start is returned
    // instead.
    this.navParams.state = { client: this.client().id === client.id ? this.client() : client };
    await this.back();
  };

  /**
   * Each failed check opens the tab that has the faulty input, as the user may be looking at
   * another one.
   */
  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) {
      this.tab.set('info');
      return;
    }
    // The footer only checks the open tab.
    if (!this.#amounts.areValid(this.customsElement()?.nativeElement ?? null)) {
      this.tab.set('customs');
      return;
    }
    const { client, id } = this.#opened();
    const record = this.record();
    // Passes the record as it was opened, as it was typed and, through read, as the service has it
    // now. A new assessment has no stored version, so read is false. The freshly read one gets the
    // default method just as on loading, or the default would look like a difference.
    const saved = await this.#merges.save({
      form: this.#edited,
      ...(!id && { adds: nameOf(client) }),
      opened: toSave(this.#edited.opened()),
      typed: toSave(record),
      read:
        id !== undefined &&
        (async () => toSave(withMethod(await lastValueFrom(this.#assessments.getById(id))))),
      send: (assessment) => this.#assessments.save(assessment),
      together: TOGETHER,
      names: {
        bp: 'Blood pressure',
        fat: 'Body fat',
        folds: 'Skin folds',
        ...Object.fromEntries(record.customs.map((field) => [field.id, field.name ?? ''])),
      },
      ok: `Assessment has been ${id ? 'edited' : 'added'}`,
      refused: 'Unable to save assessment',
    });
    // Without a successful save the page stays open and the gender isn't touched.
    if (!saved) return;
    // Awaited before leaving, because leave hands on the client that this may update. If the
    // gender is refused, the page still closes, since the assessment itself has been saved.
    await this.#saveGender(record.clientGender);
    await this.leave();
  };

  /** The gender is stored with the client, not the assessment. */
  async #saveGender(gender: string | null | undefined): Promise<void> {
    const client = this.client();
    // An absent gender counts as the default that #read filled in, so nothing is sent unless the
    // user has really chosen another.
    if (!gender || gender === (client.gender || UNKNOWN)) return;
    const changed = await this.#change.save(
      client,
      { gender },
      { refused: "Unable to save the client's gender" },
    );
    if (changed) this.client.set(changed);
  }

  protected readonly remove = async (): Promise<void> => {
    const { id = '' } = this.#opened();
    const removed = await this.store({
      ask: { header: 'Remove Assessment', message: 'Are you sure you want to remove this assessment' },
      send: () => this.#assessments.delete(id),
      rule: 'result',
      ok: 'Assessment has been removed successfully',
      refused: 'Unable to remove this assessment',
      ignoresServiceText: true,
    });
    if (!removed) return;
    // The edits belong to an assessment that no longer exists, so they are given up before
    // leaving.
    this.#edited.drop();
    await this.leave();
  };
}

/**
 * Fills in a method if it is undefined, null or empty, and returns a copy, so the given model
 * isn't changed.
 */
const withMethod = (assessment: AssessmentModel) =>
  new AssessmentModel({
    ...assessment,
    fat_method: assessment.fat_method || BodyFatMethod.JACKSON_POLLOCK,
  });

/** The input that would be lost. Custom fields and the client's age are saved separately. */
const enteredIn = (assessment: AssessmentModel) =>
  JSON.stringify({
    ...toSave(assessment),
    customs: assessment.customs.filter(({ value }) => value).map(({ id, value }) => [id, value]),
  });

/**
 * Sorts by the first letter only, regardless of case. As toSorted is stable, 'arm' and 'Abs' stay
 * in the order in which they came, and a field without a name gives an empty text instead of
 * failing.
 */
const initialOf = ({ name }: { readonly name?: string }) => (name ?? '').charAt(0).toUpperCase();
