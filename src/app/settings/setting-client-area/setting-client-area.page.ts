/*
 * Loads the client area settings into one record, shows them on two tabs and saves the tab in
 * front. `#save` validates and sends the settings tab, while the form setup component writes its
 * own tab. Both tabs start from the same loaded source, so switches changed on the form tab are
 * copied back into the record. Leaving goes through `back`, which has both tabs checked for
 * unsaved changes before it navigates.
 */
import { Component, ElementRef, computed, forwardRef, inject, signal, viewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { lastValueFrom } from 'rxjs';
import { MessageConstants } from '@core/constants/message.constants';
import { nonEmptyRecord } from '@core/data/read-reply';
import { Guard } from '@core/feedback/guard';
import { mayLeaveTabs } from '@core/page/leave-tabs';
import { RecordPage } from '@core/page/record-page';
import { ClientAreaSettingsModel } from '@core/people/client-area-settings.model';
import { ClientAreaService } from '@core/people/client-area.service';
import { UserService } from '@core/session/user.service';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
import { RecordFrameComponent } from '@core/ui/record-frame/record-frame.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { NavParamsService } from '@core/utilities/nav-params.service';
import { FormSetup } from '@app/forms/form-setup/form-setup.component';
import { ClientAreaRecord } from './area-section';
import {
  type ClientAreaForm,
  TOGETHER,
  hasNewName,
  lacksStartDay,
  lacksTerms,
  toForm,
  toSave,
} from './client-area-form';
import { SettingsForm } from './settings-form.component';

const CLIENT_AREA_SETTINGS_TAB = 'CLIENT_AREA_SETTINGS_TAB';
const CLIENT_FORM_SETUP_TAB = 'CLIENT_FORM_SETUP_TAB';
const SAVED = 'Client Area settings have been saved';

/** The client area settings, and the editor of the client form. */
@Component({
  selector: 'app-setting-client-area',
  providers: [{ provide: ClientAreaRecord, useExisting: forwardRef(() => SettingClientAreaPage) }],
  imports: [FormSetup, RecordFrameComponent, SegmentComponent, SettingsForm],
  template: `
    <app-record-frame title="Client Area" [page]="this" [canSave]="canSave()">
      <app-segment slot="below" [options]="tabs" [(chosen)]="activatedTab" (pick)="frame().scrollToTop()" />
      <div [hidden]="isFormTab()">
        <app-settings-form
          [isStartDayMissing]="wasSubmitted() && isStartDayMissing()"
          (saveName)="saveName()"
        />
      </div>
      <div [hidden]="!isFormTab()">
        <app-form-setup [settings]="settings()" (settingsChange)="onFormSwitch($event)" />
      </div>
    </app-record-frame>
  `,
})
export default class SettingClientAreaPage extends RecordPage<ClientAreaForm> {
  readonly #amounts = inject(TypedAmounts);
  readonly #area = inject(ClientAreaService);
  /**
   * The scope in which `saveName` checks the typed amounts: this page's own element.
   */
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #navParams = inject(NavParamsService);
  readonly #users = inject(UserService);

  readonly name = 'Client Area settings';
  protected override readonly draftId = 'client-area';
  /**
   * Built by the same conversion as a loaded reply, so it has the same shape as the form that
   * `read` returns.
   */
  protected readonly emptyRecord = toForm({});
  protected readonly frame = viewChild.required(RecordFrameComponent);
  protected readonly setup = viewChild.required(FormSetup);
  protected readonly tabs = [
    { key: CLIENT_AREA_SETTINGS_TAB, title: 'Settings' },
    { key: CLIENT_FORM_SETUP_TAB, title: 'Client Form Setup' },
  ];
  /**
   * The query parameter `tab` picks the first tab: `CLIENT_FORM_SETUP_TAB` opens the form setup,
   * and a missing or unknown value falls back to the settings. The snapshot is read once, so later
   * changes to the address don't switch tabs.
   */
  protected readonly activatedTab = signal<string | null>(
    inject(ActivatedRoute).snapshot.queryParamMap.get('tab') === CLIENT_FORM_SETUP_TAB
      ? CLIENT_FORM_SETUP_TAB
      : CLIENT_AREA_SETTINGS_TAB,
  );
  protected readonly isFormTab = computed(() => this.activatedTab() === CLIENT_FORM_SETUP_TAB);

  /** The settings for the client form. Null until loaded. */
  protected readonly settings = computed(() =>
    this.isLoaded() ? new ClientAreaSettingsModel(this.record().source) : null,
  );
  /**
   * The settings tab can be submitted even if it is incomplete, as `#save` then reports what is
   * missing. The template hides the inactive tab instead of removing it, so `setup()` is available
   * here and in `mayLeave` whichever tab is in front.
   */
  protected readonly canSave = computed(() => !this.isFormTab() || this.setup().canSave());
  /**
   * Turns true on the first attempt to save the settings, so a missing start day isn't marked
   * before that. The mark goes away once the day is filled in, because the template combines both
   * signals.
   */
  protected readonly wasSubmitted = signal(false);
  protected readonly isStartDayMissing = computed(() => lacksStartDay(this.record()));

  /** Returns to the client whose form was missing, or to the menu. */
  readonly #leave = async (): Promise<void> => {
    // Checked again after the wait in `back`, as the page may have stopped being on top while the
    // question was open.
    if (this.isOnTop()) await this.#navParams.goBack(this.home);
  };
  readonly #leaveGuard = new Guard();
  /** Saving one tab doesn't save the other, so both are checked. */
  override async mayLeave(): Promise<boolean> {
    // Pairs each tab with the `edited` state of the owner of its data: the form setup component or
    // this page.
    const tabs = [
      [CLIENT_FORM_SETUP_TAB, this.setup().edited],
      [CLIENT_AREA_SETTINGS_TAB, this.edited],
    ] as const;
    const ask = () => mayLeaveTabs(tabs, (tab) => this.activatedTab.set(tab));
    // A run of the guard that yields no answer counts as a no, so the page stays open.
    return (await this.#leaveGuard.run(ask)) ?? false;
  }
  override readonly leave = (): Promise<void> => this.back();
  /**
   * If `mayLeave` triggers a save, that save doesn't leave the page, as this would ask about the other tab
   * again.
   */
  override readonly back = async (): Promise<void> => {
    if (!this.#leaveGuard.isBusy && this.isOnTop() && (await this.mayLeave())) await this.#leave();
  };

  protected async read(): Promise<ClientAreaForm> {
    return toForm(nonEmptyRecord(await lastValueFrom(this.#area.getClientAreaSettings())));
  }

  /**
   * Saves only the tab in front. On the form tab the record is ignored, since the form setup
   * component holds those changes and needs just the success message.
   */
  protected write(form: ClientAreaForm): Promise<unknown> {
    return this.isFormTab() ? this.setup().save(SAVED) : this.#save(form);
  }

  /** Saves a new name immediately, together with everything else on the tab. */
  protected async saveName(): Promise<void> {
    // The whole tab is sent along with the name, so an invalid amount in another field stops this
    // save too.
    if (!hasNewName(this.record()) || !this.#amounts.areValid(this.#element)) return;
    // Reloads only after a successful save. If a check fails, `#save` returns null and the entries
    // stay as they were typed.
    if (await this.#save(this.record())) await this.load();
  }

  /**
   * The client form saves its own switches. Updates them here, so that saving the other settings doesn't
   * revert them.
   */
  protected onFormSwitch(settings: ClientAreaSettingsModel | null): void {
    const { quests_enabled, force_client_fill_questions } = settings ?? {};
    const withSwitches = (form: ClientAreaForm) => ({
      ...form,
      source: { ...form.source, quests_enabled, force_client_fill_questions },
    });
    // Both copies get the same switches, so the change doesn't become a difference between the
    // current and the stored form. `withSwitches` returns new objects because a signal notifies
    // its readers only when its value is a different reference.
    this.record.update(withSwitches);
    this.stored.update(withSwitches);
  }

  /**
   * The checks run in order and only the first failure shows a message. A new name needs three
   * characters after trimming: " ab " counts as 2 and is refused, "abc" passes. An unchanged name
   * isn't measured. `wasSubmitted` is set before the checks, so that a refused save still marks
   * the missing day.
   */
  async #save(form: ClientAreaForm): Promise<unknown> {
    this.wasSubmitted.set(true);
    if (hasNewName(form) && form.webaddr.trim().length < 3) {
      this.toast.danger(
        'Your address is disallowed or invalid, please enter a minimum of 3 letters and/or numbers',
      );
    } else if (lacksTerms(form)) this.toast.danger('Please enter Terms & Conditions.');
    else if (lacksStartDay(form)) this.toast.danger(MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE);
    else {
      // `send` builds the request from the form it is given, not from the `form` argument, and
      // takes the source from there too, so both parts belong to the same version.
      const saved = await this.storeChanges(form, {
        send: (latest) => this.#area.saveClientAreaSettings(toSave(latest, latest.source)),
        together: TOGETHER,
        names: { webaddr: 'Client Area name' },
        ok: SAVED,
      });
      // New sessions take their default price and duration from the user's record. If this fails, it is
      // updated within minutes anyway.
      if (saved) await this.#users.refreshUserLogined().catch(() => undefined);
      // Reached even if the refresh failed, because the settings themselves have been stored by
      // then.
      return saved;
    }
    return null;
  }
}
