/*
 * Runs the trainer form, for adding when the route has no id and for editing when it has one.
 * `read` fills `trainer` and the form, and changes to rights or login pass through `#within`,
 * which cuts them down to what the user can give. `write` checks the fields, hands the edits to
 * the merge service and, once the trainer is saved, uploads a photo waiting in the form. Removing
 * a trainer and sending an email need a stored trainer and do nothing without an id.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, type ElementRef, computed, inject, signal, viewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkCircle, chevronExpand, helpCircleOutline } from 'ionicons/icons';
import { ClientConstants } from '@core/constants/client.constants';
import { ImageUploadActions } from '@core/constants/image-upload-actions';
import { MergeService } from '@core/data/merge.service';
import { RefusedRead } from '@core/data/read-reply';
import { RecordPage } from '@core/page/record-page';
import { BusinessService } from '@core/people/business.service';
import { ClientService } from '@core/people/client.service';
import { TrainerModel } from '@core/people/trainer.model';
import { TrainerService } from '@core/people/trainer.service';
import { FileService } from '@core/photos/file.service';
import { fields } from '@core/records/fields';
import { StorageService } from '@core/session/storage.service';
import { StateService } from '@core/state/state.service';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { RecordFrameComponent } from '@core/ui/record-frame/record-frame.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { unreconciledText } from './kept-items-text';
import { MANAGE_TRAINERS, RIGHTS, isLocked, setRight, withinOwn, withoutOrphans } from './rights';
import { ShownTrainers } from './shown-trainers';
import { TrainerAvatarHeader } from './trainer-avatar-header.component';
import {
  NEW_TRAINER,
  type PasswordOption,
  TRAINER_PASSWORD_OPTIONS,
  type TrainerForm,
  missing,
  toForm,
  toSave,
  withLogin,
  withPasswordOption,
} from './trainer-form';

addIcons({ checkmarkCircle, chevronExpand, helpCircleOutline });

const FAILED = 'An error occurred. Please try again';
const LOGIN_HELP = 'This allows the trainer to login to Korvanta, restricted by the permissions you set';

/** Adds or edits a trainer, including their login and rights. */
@Component({
  selector: 'app-trainer-details',
  imports: [
    FORM,
    HelpTipDirective,
    IonIcon,
    NgTemplateOutlet,
    RecordFrameComponent,
    SegmentComponent,
    TrainerAvatarHeader,
  ],
  templateUrl: './trainer-details.page.html',
  styleUrl: './trainer-details.page.css',
})
export default class TrainerDetails extends RecordPage<TrainerForm> {
  readonly #amounts = inject(TypedAmounts);
  readonly #clients = inject(ClientService);
  readonly #files = inject(FileService);
  readonly #merges = inject(MergeService);
  readonly #shown = inject(ShownTrainers);
  readonly #state = inject(StateService);
  readonly #trainers = inject(TrainerService);

  readonly name = 'trainer';
  protected override readonly home = '/trainer-management';
  /**
   * Null on the 'create' route, which has no such parameter. The rest of the class tells adding
   * from editing by this.
   */
  protected readonly id = inject(ActivatedRoute).snapshot.paramMap.get('id');
  /**
   * Keeps drafts of different trainers apart: 'trainer/7' for the id 7, 'trainer/' for a new one.
   * Fields are initialised in order, so `id` has to stay above this one.
   */
  protected override readonly draftId = `trainer/${this.id ?? ''}`;
  readonly #isAllowed = inject(BusinessService).trainerAllowed(MANAGE_TRAINERS);
  /**
   * Without the null check, a new trainer would count as the user if the user's own trainer id
   * were null as well.
   */
  readonly #isSelf = this.id !== null && inject(StorageService).getUser().ownTrainerId === this.id;

  protected readonly trainer = signal(new TrainerModel());
  /** The user's rights, or null for the owner, who has all. */
  readonly #own = inject(BusinessService).ownPermissions();
  /**
   * A new trainer starts with the default rights as far as the user can give them. `#within` reads
   * `id`, `trainer` and `#own`, so those three must be initialised before this line.
   */
  protected readonly emptyRecord = this.#within(NEW_TRAINER);
  protected readonly form = fields(this.record);
  protected readonly errors = new FieldErrors(() => missing(this.record()));

  /** The owner's record can only be edited in their profile. */
  protected readonly canManage = computed(() => this.#isAllowed && !this.trainer().is_owner);
  /**
   * Users can change their own photo even if they aren't allowed to manage trainers.
   */
  protected readonly canChangePhoto = this.#isAllowed || this.#isSelf;
  /**
   * A deactivated trainer has to be reactivated before the form can be edited. `canManage` stays
   * true meanwhile, so such a trainer can still be removed.
   */
  protected readonly isDisplayOnly = computed(() => !this.canManage() || this.trainer().is_deactivated);
  protected readonly canRemove = computed(() => Boolean(this.id) && this.isLoaded() && this.canManage());
  protected readonly status = computed(() =>
    this.trainer().is_deactivated ? ClientConstants.DEACTIVATE_STATUS : ClientConstants.ACTIVE_STATUS,
  );
  /**
   * The label for sending another email with a password link. The form has its own option for the first one.
   */
  protected readonly mailAgain = computed(() => {
    // The password is checked first, since an earlier activation email no longer matters once one
    // exists. With neither a password nor an earlier email, the label is empty.
    const { passw_exists, sent_activation_email_date } = this.trainer();
    if (passw_exists) return 'Send password reset email';
    return sent_activation_email_date ? 'Resend activation email' : '';
  });

  protected readonly activatedTab = signal<'information' | 'permission' | null>('information');
  protected readonly information = viewChild<ElementRef<HTMLElement>>('information');
  protected readonly tabs = [
    { key: 'information', title: 'Information' },
    { key: 'permission', title: 'Permissions' },
  ] as const;
  protected readonly rightGroups = RIGHTS;
  protected readonly loginHelp = LOGIN_HELP;
  protected readonly passwordOptions = [
    { key: TRAINER_PASSWORD_OPTIONS.SEND_INVITATION, title: 'Send activation email', help: LOGIN_HELP },
    { key: TRAINER_PASSWORD_OPTIONS.SET_PASSWORD, title: 'or set custom password' },
  ];

  protected async read(): Promise<TrainerForm> {
    if (!this.id) return this.stored();
    const trainer = await this.#trainers.getTrainerById(this.id);
    // Thrown before `trainer` is set, so a trainer that has been removed meanwhile doesn't replace
    // the one on the page.
    if (!trainer) throw new RefusedRead('This trainer no longer exists.');
    // `#within` takes the rights the trainer already has from here. As `write` also passes `read`
    // to the merge, this may be replaced by a newer state during a save.
    this.trainer.set(trainer);
    return toForm(trainer);
  }

  /** Users can only give rights that they have. */
  #within(form: TrainerForm): TrainerForm {
    // Rights the trainer already has survive even if the user lacks them. For a new trainer, null
    // makes withinOwn treat the rights as newly given, so the user's own restrictions are passed
    // on.
    const before = this.id ? this.trainer().permissions : null;
    return { ...form, permissions: withinOwn(form.permissions, this.#own, before) };
  }

  /**
   * Works out the form after a tap without storing it, so that `isLocked` can try a tap out and
   * `setRight` can apply it.
   */
  #withRight(key: string, isOn: boolean): TrainerForm {
    const form = this.record();
    return this.#within({ ...form, permissions: setRight(form.permissions, key, isOn) });
  }

  /** Includes rights that a tap wouldn't change, as the user doesn't have them. */
  protected isLocked(key: string): boolean {
    const { login_enabled, permissions } = this.record();
    if (!login_enabled || isLocked(permissions, key)) return true;
    const isOn = permissions.includes(key);
    // Tries the opposite state and sees whether it lasts. If a user without REPORTING switches it
    // on, `#within` takes it out again. If a user with HIDE_BOOKING_PRICES switches that off for a
    // new trainer, `#within` puts it back. Both come out unchanged and are therefore locked.
    return this.#withRight(key, !isOn).permissions.includes(key) === isOn;
  }

  protected setLogin(isOn: boolean): void {
    // Passes through `#within` just as a tap on a right does, so switching the login keeps to the
    // same limits.
    this.record.update((form) => this.#within(withLogin(form, isOn, !this.id)));
  }

  protected setRight(key: string, isOn: boolean): void {
    this.record.set(this.#withRight(key, isOn));
  }

  protected onChangePasswordOption(option: PasswordOption | null | undefined): void {
    // An empty choice leaves the form as it is.
    if (option) this.record.update((form) => withPasswordOption(form, option));
  }

  protected async write(form: TrainerForm): Promise<unknown> {
    // The footer only checks the open tab.
    if (!this.errors.check() || !this.#amounts.areValid(this.information()?.nativeElement ?? null)) {
      // The fields that failed are on this tab, which may not be the open one.
      this.activatedTab.set('information');
      return null;
    }
    // The opened, typed and freshly read versions all go through this conversion, so that the
    // merge compares like with like.
    const sent = (record: TrainerForm) => toSave(record, this.id);
    // Reading again lets the merge see what others have saved since the form was opened. A new
    // trainer has nothing to read, so `read` is false there.
    const saved = await this.#merges.save({
      form: this.edited,
      opened: sent(this.stored()),
      typed: sent(form),
      read: this.id !== null && (async () => sent(await this.read())),
      // Orphans are removed from the merged rights, not from the typed ones. If this user switched
      // CALENDAR_ALL_EDIT on while somebody else took CALENDAR_ALL away, the edit right is dropped
      // before sending.
      send: (trainer) =>
        this.#trainers.updateTrainer({ ...trainer, permissions: withoutOrphans(trainer.permissions) }),
      together: [
        ['birthday', 'birthday_date', 'birthday_year'],
        ['rate', 'percentage_rate'],
        ['email', 'email2'],
      ],
      names: { mobile: 'Phone', enrollment_date: 'Start date', login_enabled: 'Login' },
      refused: FAILED,
      ...(!this.id && { adds: 'trainer' }),
    });
    if (!saved) return null;
    const { photo } = form;
    // Marked before the upload, because the trainer is already saved whatever becomes of the
    // photo.
    await this.#shown.markChanged();
    // The upload needs an id, which for a new trainer only exists in the reply to the save. The
    // list is marked again afterwards, as the first refresh came too early for the photo.
    const isStored = !photo || (await this.#upload(photo, String(saved.payload['id'])));
    if (photo) await this.#shown.markChanged();
    // If the photo failed, keep the error message on screen instead of showing another.
    if (isStored) this.toast.info(`Trainer has been ${this.id ? 'updated' : 'added'}`);
    // A failed photo doesn't undo the save, so the result is still returned as a success.
    return saved;
  }

  #upload(fileUri: string, clientId: string): Promise<boolean> {
    // Wraps the callback in a promise so that `write` can wait for the upload. It resolves only
    // when `uploadImage` calls back. The trainer's id travels as `clientId` here.
    return new Promise((resolve) => {
      const action = ImageUploadActions.SET_TRAINER_PROFILE_AVATAR;
      void this.#files.uploadImage({ fileUri, action, clientId, callBack: resolve });
    });
  }

  /**
   * An arrow function keeps `this` bound to the page even when it is handed over as a plain
   * callback.
   */
  protected readonly onDelete = async (): Promise<void> => {
    const { id } = this;
    if (!id) return;
    const removed = await this.store({
      ask: {
        header: 'Permanently remove trainer',
        message: [
          unreconciledText(this.trainer().charge),
          '<span class="text-danger">If you remove this trainer account, any existing records assigned to them will become ' +
            "unassigned. This may affect your historic reporting, therefore <b>it's recommended to 'Deactivate' the " +
            "trainer's account instead</b> so that you can retain all previous history related to the trainer. Are you sure " +
            'you want to proceed?</span>',
        ]
          .filter(Boolean)
          .join('<br/>'),
        yes: 'Permanently remove',
        no: 'No, go back',
      },
      send: () => this.#trainers.deleteTrainer(id),
      rule: 'payload',
      ok: 'Trainer has been removed',
      refused: FAILED,
    });
    if (!removed) return;
    // The trainer's clients and bookings are now unassigned.
    this.#state.markEventsChanged();
    // The two refreshes don't depend on each other and run side by side, but leaving the page
    // waits for both.
    await Promise.all([this.#shown.markChanged(), this.#clients.refreshStorage()]);
    await this.back();
  };

  protected async onSendActivationEmail(): Promise<void> {
    const { id } = this;
    if (!id) return;
    // The email goes to the stored address.
    if (this.edited.isChanged()) {
      // `write` returns null for invalid fields or a save that didn't go through, and then no
      // email may be sent. Otherwise the trainer is loaded again first, so the page shows what was
      // stored.
      if (!(await this.write(this.record()))) return;
      await this.load();
    }
    const sent = await this.store({
      send: () => this.#trainers.sendInvitationEmail(id),
      // A reply without a message counts as refused. The message of a good one is shown to the
      // user below.
      rule: ({ message }) => Boolean(message),
      refused: 'Unable to send activation email',
    });
    if (sent) this.toast.info(String(sent['message']));
  }
}
