import {
  Component,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { leaveWhenGone } from '@core/data/leave-when-gone';
import { MergeService } from '@core/data/merge.service';
import { OneRecord } from '@core/data/one-record';
import { AlertService } from '@core/feedback/alert.service';
import { EditorPage } from '@core/page/editor-page';
import { goOn } from '@core/page/form-draft';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { compare } from '@core/records/objects';
import { Drafts } from '@core/session/drafts';
import { Unanswered } from '@core/session/unanswered';
import { AddButtonComponent } from '@core/ui/add-button/add-button.component';
import { EditorFrameComponent } from '@core/ui/editor-frame/editor-frame.component';
import { FieldErrors } from '@core/ui/field/field-errors';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import {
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

/** What the page was opened for. */
interface Opened {
  readonly client: ClientModel;
  readonly id?: string;
}

interface Loaded extends Opened {
  readonly stored: AssessmentModel;
  /** What the work on it began from: of a draft, the assessment as it was then. */
  readonly begun: AssessmentModel;
  /** With what was entered before and never saved. */
  readonly record: AssessmentModel;
  readonly previous: PreviousAssessment | null;
}

/** What has been measured but not saved. */
interface Draft {
  readonly record: object;
  readonly begun: object;
  /** It was on its way to the service. */
  readonly isSent: boolean;
}

const draftKey = ({ client, id = '' }: Opened) => `${client.id}/${id}`;
const nameOf = (client: ClientModel) => `assessment of ${client.shownName}`;

const TABS = [
  { key: 'info', title: 'Info' },
  { key: 'girth', title: 'Girth' },
  { key: 'folds', title: 'Skin folds' },
  { key: 'customs', title: 'Custom fields' },
] as const;

const UNKNOWN = ClientModel.GENDER_ARRAY[0];

/** Adds an assessment of a client, changes or removes one. */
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
  readonly #assessments = inject(AssessmentService);
  readonly #change = inject(ClientChange);
  readonly #clients = inject(ClientService);
  readonly #drafts = new Drafts<Draft>('assessment');
  readonly #merges = inject(MergeService);
  readonly #unanswered = inject(Unanswered);
  protected readonly home = '/tabs/dashboard';

  protected readonly tabs = TABS;
  protected readonly tab = signal<(typeof TABS)[number]['key']>('info');
  readonly #opened = signal<Opened>({ client: new ClientModel() });
  readonly #isSaved = signal(false);
  protected readonly isNew = computed(() => !this.#opened().id);
  protected readonly name = computed(() => {
    const { first, last } = this.#opened().client;
    return `for ${[first, last].filter(Boolean).join(' ')}`;
  });

  protected readonly loaded = new OneRecord('assessment', () => this.#read());
  protected readonly measurements = new Choices('field types', () => this.#assessments.getAllMeasurements());
  protected readonly client = linkedSignal(() => this.loaded.record()?.client ?? new ClientModel());
  protected readonly record = linkedSignal(() => this.loaded.record()?.record ?? new AssessmentModel());
  /** The last assessment, if there is anything to take over from it. */
  protected readonly previous = computed(() => {
    const { stored, previous } = this.loaded.record() ?? {};
    if (!stored || !previous) return null;
    return enteredIn(withPrevious(stored, previous)) === enteredIn(stored) ? null : previous;
  });
  protected readonly errors = new FieldErrors(() => {
    const { date } = this.record();
    return { date: (!date || date > toDay(now())) && 'Unable to select date in the future' };
  });

  protected readonly frame = viewChild.required(EditorFrameComponent);
  protected readonly customs = viewChild(AssessmentCustomFieldsComponent);

  constructor() {
    super();
    leaveWhenGone(
      () => [this.loaded],
      () => this.leave(),
    );
    // Each value as it is entered: the phone may lock or ring before the next one.
    effect(() => {
      this.record();
      untracked(() => this.#keep());
    });
  }

  ngOnEnter(): Promise<void> | void {
    const { assessment, client } = (this.navParams.state ?? {}) as {
      readonly assessment?: { readonly id?: string };
      readonly client?: ClientModel;
    };
    if (!assessment || !client?.id) {
      this.navParams.backRouter();
      return undefined;
    }
    this.#opened.set({ client, id: assessment.id });
    this.#isSaved.set(false);
    void this.measurements.load();
    return this.loaded.renew();
  }

  async #read(): Promise<Loaded> {
    const { client, id } = this.#opened();
    const [assessment, previous, known] = await Promise.all([
      lastValueFrom(this.#assessments.getById(id)),
      // Without it there is only nothing to take over.
      id
        ? null
        : lastValueFrom(this.#assessments.getPreviousAssessmentByClientId(client.id)).catch(() => null),
      this.#clients.getByIdAsync(client.id).catch(() => undefined),
    ]);
    const person = known ?? client;
    const stored = new AssessmentModel({
      ...withMethod(assessment),
      ...(!id && { date: toDay(now()), client_id: client.id }),
      clientAge: person.age,
      clientGender: person.gender || UNKNOWN,
      customs: assessment.customs.toSorted((one, other) => compare(initialOf(one), initialOf(other))),
    });
    return { client: person, id, stored, ...(await this.#resume(stored)), previous };
  }

  /** With what was entered the last time and never saved, if it is wanted. */
  async #resume(record: AssessmentModel): Promise<Pick<Loaded, 'record' | 'begun'>> {
    const unchanged = { record, begun: record };
    const key = draftKey(this.#opened());
    const draft = this.#drafts.find(key);
    // Nobody is asked about it who has gone on to another page.
    if (!draft || !this.isOnTop()) return unchanged;
    const name = nameOf(this.#opened().client);
    const isSent = draft.isSent && this.#unanswered.has(name);
    const answer = await this.#alert.ask(goOn('assessment', `the ${name}`, isSent));
    if (answer === 'yes')
      return {
        record: withDraft(record, new AssessmentModel(draft.record)),
        begun: new AssessmentModel(draft.begun),
      };
    if (answer === 'no') {
      this.#drafts.drop(key);
      if (isSent) this.#unanswered.delete(name);
    }
    return unchanged;
  }

  protected async usePrevious(): Promise<void> {
    const previous = this.previous();
    if (!previous) return;
    const message = 'Are you sure you want to set all the same values as the previous record?';
    if ((await this.#alert.ask({ header: 'Confirmation', message })) === 'yes')
      this.record.update((record) => withPrevious(record, previous));
  }

  protected change(changed: AssessmentModel): void {
    this.record.update((record) => withoutOutdated(record, changed, this.previous()));
  }

  #keep(isSent = false): void {
    const record = this.record();
    const loaded = this.loaded.record();
    if (!loaded || (record === loaded.record && !isSent) || this.#isSaved()) return;
    const { stored, begun } = loaded;
    if (enteredIn(record) === enteredIn(stored)) this.#drafts.drop(draftKey(loaded));
    else this.#drafts.keep(draftKey(loaded), { record: draftOf(record, stored), begun, isSent });
  }

  /** The phone's way back asks nothing, but takes the page away before what was typed last is kept by itself. */
  mayLeave(): boolean {
    this.#keep();
    return true;
  }

  protected readonly leave = async (): Promise<void> => {
    // The user may have gone on while it was being stored.
    if (!this.isOnTop()) return;
    const { client } = this.#opened();
    this.navParams.state = { client: this.client().id === client.id ? this.client() : client };
    await this.back();
  };

  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) {
      this.tab.set('info');
      return;
    }
    const { client, id } = this.#opened();
    const record = this.record();
    this.#keep(true);
    const saved = await this.#merges.save({
      ...(!id && { adds: nameOf(client) }),
      opened: toSave(this.loaded.record()?.begun ?? record),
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
    if (!saved) return;
    this.#isSaved.set(true);
    this.#drafts.drop(draftKey(this.#opened()));
    await this.#saveGender(record.clientGender);
    await this.leave();
  };

  /** It belongs to the client, not to the assessment. */
  async #saveGender(gender: string | null | undefined): Promise<void> {
    const client = this.client();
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
      isOwnText: true,
    });
    if (!removed) return;
    this.#drafts.drop(draftKey(this.#opened()));
    await this.leave();
  };
}

const withMethod = (assessment: AssessmentModel) =>
  new AssessmentModel({
    ...assessment,
    fat_method: assessment.fat_method || BodyFatMethod.JACKSON_POLLOCK,
  });

/** What would be lost. The fields of the business are stored by themselves, the age too. */
const enteredIn = (assessment: AssessmentModel) =>
  JSON.stringify({
    ...toSave(assessment),
    customs: assessment.customs.filter(({ value }) => value).map(({ id, value }) => [id, value]),
  });

const initialOf = ({ name }: { readonly name?: string }) => (name ?? '').charAt(0).toUpperCase();
