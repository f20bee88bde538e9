/*
 * Edits one client's package in a modal, or cancels it. The form holds the package and its terms,
 * meaning expiry and renewal, and `toSave` turns both into the flat values of the request. Those
 * values also serve to detect changes and to merge with what was saved in the meantime. Saving
 * checks the errors, reads the latest package and sends the merged result. After a save or a
 * cancellation the modal closes with a `Changed` result, from which the opener learns which lists
 * to reload.
 */
import { Component, type OnInit, computed, inject, input, signal, untracked } from '@angular/core';
import { addIcons } from 'ionicons';
import { IonIcon } from '@ionic/angular/ion-icon';
import { removeCircleOutline } from 'ionicons/icons';
import { MergeService, findIn } from '@core/data/merge.service';
import type { ServerRecord } from '@core/data/reply';
import { injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { PricePipe } from '@core/pipes/price.pipe';
import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { fields } from '@core/records/fields';
import { toBit } from '@core/records/numbers';
import { isEmpty, isNull } from '@core/records/texts';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { ClientPackageModel } from '../client-package.model';
import { unpaidQuestion } from '../kept-bookings';
import { EXPIRY_ERROR, PackageTerms } from '../package-terms';
import { PackageService } from '../package.service';
import { RenewalFieldComponent } from '../renewal-field.component';

addIcons({ removeCircleOutline });

/**
 * The two flags can only be true, because the modal is closed with this result after a change and
 * not otherwise.
 */
interface Changed {
  readonly dismissed: true;
  readonly isChanges: true;
  /** Whether the package was cancelled, which moves it to the history. */
  readonly isCancel: boolean;
}

/** Edits a client's package. The one in the catalogue stays as it is. */
@Component({
  selector: 'app-package-edit-component',
  imports: [FORM, IonIcon, ModalFrameComponent, PricePipe, RenewalFieldComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Edit package" [subtitle]="assigned()" [mayLeave]="edited.mayLeave">
      <app-field label="Package name" [isRequired]="true" [hasError]="errors.has('name')">
        <input type="text" id="package-form-name" maxlength="255" [(ngModel)]="holding.name" />
      </app-field>
      <app-field label="Package description">
        <textarea
          id="package-form-description"
          rows="1"
          maxlength="500"
          [(ngModel)]="holding.package_description"
        ></textarea>
      </app-field>
      <app-field label="Price" [isShort]="true" [isLocked]="true">{{ record().owing | price }}</app-field>
      <app-limit-field
        label="Sessions"
        [hasError]="errors.has('count_sessions')"
        [(count)]="holding.count_sessions"
      />
      <app-limit-field
        label="Classes"
        [hasError]="errors.has('count_classes')"
        [(count)]="holding.count_classes"
      />
      <app-switch-field label="Set this package to expire after a certain date" [(isOn)]="terms.expires" />
      @if (terms.expires()) {
        <app-field
          class="hanging"
          label="Expiry date"
          [isShort]="true"
          [hasError]="errors.has('expiry_date')"
        >
          <app-date-control controlId="package-form-expiry-date" [(model)]="terms.expiryDate" />
        </app-field>
      }
      <app-renewal-field
        label="Automatically renew this package when it runs out?"
        [disabled]="terms.cannotRenew()"
        [(isOn)]="terms.renews"
      />
      <app-save-footer slot="foot" [save]="save">
        <button type="button" class="foot-action danger" (click)="cancel()">
          <ion-icon name="remove-circle-outline" />Cancel
        </button>
      </app-save-footer>
    </app-modal-frame>
  `,
})
export class PackageEditComponent implements OnInit {
  readonly #merges = inject(MergeService);
  readonly #packages = inject(PackageService);

  readonly handle = injectModal<Changed>();
  readonly package = input.required<ClientPackageModel>();

  protected readonly edited = new EditedForm('package', {
    // A function, since the required `package` input can't be read yet while the fields are
    // created. The comparison goes through `toSave` because two `PackageTerms` of the same package
    // are different objects even if their values agree.
    opened: () => ({ holding: this.package(), terms: termsOf(this.package()) }),
    comparedValues: toSave,
    // `save` is assigned further down, so the arrow function looks it up only when it is called.
    save: () => this.save(),
  });
  readonly #form = fields(this.edited.form);
  protected readonly record = this.#form.holding;
  protected readonly holding = fields(this.record);
  /**
   * Works on the form's own record, unlike the terms from `termsOf`, which get a separate signal.
   * The template and the error checks use this instance.
   */
  protected readonly terms = new PackageTerms(this.record);
  protected readonly assigned = computed(() => {
    const day = format('d MMMM yyyy', this.package().created, DATE_TIME_PATTERN);
    // Without a day the subtitle stays empty, instead of a bare "Assigned".
    return day && `Assigned ${day}`;
  });
  protected readonly errors = new FieldErrors(() => {
    const { name, count_sessions, count_classes } = this.record();
    // One kind of credit is enough: 10 sessions and no classes pass. If both are missing, both
    // fields are marked.
    const hasNoCredits = isNull(count_sessions) && isNull(count_classes);
    // An expired package may keep its date.
    const day = this.terms.expiryDate();
    // If a package ended on 2021-03-05 and the field still holds that day, the other fields can be
    // saved. Choosing 2021-03-06 instead gives the error, as that day is over too. An empty day
    // never counts as the same.
    const isSameDay = Boolean(day) && day === this.package().expiry_date;
    return {
      name: isEmpty(name),
      count_sessions: hasNoCredits,
      count_classes: hasNoCredits,
      expiry_date: this.terms.isOver() && !isSameDay && EXPIRY_ERROR,
    };
  });

  /**
   * The form opens with terms from `termsOf`, and these are replaced by the instance that the
   * fields edit; otherwise typed dates and renewals would never reach `toSave`. Both instances
   * start from the same expiry date and renewal, so the swap alone doesn't count as a change.
   */
  ngOnInit(): void {
    const { expiry_date, renew } = this.package();
    this.terms.start(expiry_date, renew);
    this.#form.terms.set(this.terms);
  }

  /**
   * An arrow function keeps `this` when the template hands `save` to the footer without calling
   * it.
   */
  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return;
    const { id, client_id } = this.package();
    // The opened, typed and latest values all come from `toSave`, so they have the same fields and
    // can be compared one by one. Expiry and renewal are listed under `together` because they
    // depend on each other: an expiry date can rule out renewal.
    const saved = await this.#merges.save({
      opened: toSave(this.edited.opened()),
      typed: toSave(this.edited.form()),
      // The credits may have been changed on the card, or by another user.
      read: async () => {
        const packages = this.#packages.getClientPackages(client_id, true);
        const latest = await findIn(packages, ClientPackageModel, id, 'package');
        // The terms are built anew from the latest package, so its expiry and renewal get the same
        // conversion as the typed ones.
        return toSave({ holding: latest, terms: termsOf(latest) });
      },
      send: (holding, answers) => this.#packages.updateForClient(holding, answers),
      questionIn: unpaidQuestion('Edit package', 'Save'),
      together: [['expiry_date', 'renew']],
      names: { count_sessions: 'Sessions', count_classes: 'Classes' },
      ok: 'Package has been changed',
      refused: 'Unable to change package',
      ignoresServiceText: true,
    });
    // If nothing was saved, the modal stays open and keeps what was typed.
    if (saved) await this.handle.dismiss({ dismissed: true, isChanges: true, isCancel: false });
  };

  protected async cancel(): Promise<void> {
    // Cancels the package as it was opened; typed changes aren't sent. If `onCancel` reports no
    // cancellation, the modal stays open.
    if (await this.#packages.onCancel(this.package()))
      await this.handle.dismiss({ dismissed: true, isChanges: true, isCancel: true });
  }
}

interface PackageForm {
  readonly holding: ClientPackageModel;
  readonly terms: PackageTerms;
}

/** Converts the form for the request. */
function toSave({ holding, terms }: PackageForm): ServerRecord {
  // The form's `name` is sent as `package_name`. Expiry and renewal aren't taken from the holding
  // but from the terms, where the user edits them.
  const { id, name, package_description, count_sessions, count_classes } = holding;
  return {
    id,
    package_name: name,
    package_description,
    count_sessions,
    count_classes,
    expiry_date: terms.chosenExpiry(),
    renew: toBit(terms.renews()),
  };
}

const termsOf = (holding: ClientPackageModel): PackageTerms =>
  untracked(() => {
    const terms = new PackageTerms(signal(holding));
    // Needed before the terms are used, since `start` is what passes them the package's expiry
    // date and renewal.
    terms.start(holding.expiry_date, holding.renew);
    return terms;
  });
