/*
 * Presents the settings tab, with lists that pair signals of the shared form data with their
 * captions. The signals are inherited from `AreaSection`, so a change lands directly in the data
 * that the parent page saves. This component sends nothing itself: it announces a new name through
 * `saveName`, and the dialog for the store order does its own saving.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { ModalService } from '@core/feedback/modal.service';
import { openExternalAddress } from '@core/records/open-external-address';
import { markup } from '@core/records/markup';
import { FORM } from '@core/ui/form';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import { AreaSection } from './area-section';
import { AreaTermsComponent } from './area-terms.component';
import { AreaWebsiteComponent } from './area-website.component';
import { ClassRulesComponent } from './class-rules.component';
import { choicesIn, landingsIn } from './client-area-form';
import { MapFieldComponent } from './map-field.component';
import { SessionRulesComponent } from './session-rules.component';
import { SortStore } from './sort-store.component';
import { StartRuleComponent } from './start-rule.component';

addIcons({ informationCircleOutline });

/** What clients can see and do in the client area. The parent page saves the form. */
@Component({
  selector: 'app-settings-form',
  imports: [
    AreaTermsComponent,
    AreaWebsiteComponent,
    ClassRulesComponent,
    FORM,
    HelpTipDirective,
    IonIcon,
    MapFieldComponent,
    SessionRulesComponent,
    StartRuleComponent,
  ],
  templateUrl: './settings-form.component.html',
  styleUrl: './area-section.css',
})
export class SettingsForm extends AreaSection {
  readonly #modal = inject(ModalService);

  /**
   * The parent sets this only after the first attempt to save.
   */
  readonly isStartDayMissing = input(false);
  /**
   * Carries no value, as the parent reads the new name from its own record.
   */
  readonly saveName = output();

  /**
   * `isOn` holds the signal itself, not its current value, so the list is built once and its
   * entries still follow later changes.
   */
  protected readonly features = [
    { isOn: this.data.enable_session_booking, what: 'Session bookings' },
    { isOn: this.data.enable_class_booking, what: 'Class bookings' },
    { isOn: this.data.mywebsite_show_clients_store, what: 'Store purchases' },
  ];
  /**
   * These are `hide_` flags, so true means hidden. `isOffered` is the signal of the matching
   * feature above: the Store entry, for example, follows `mywebsite_show_clients_store` as soon as
   * store purchases are switched on or off.
   */
  protected readonly homeButtons = [
    {
      isOn: this.data.hide_homepage_session_booking,
      what: 'Session bookings',
      isOffered: this.data.enable_session_booking,
    },
    {
      isOn: this.data.hide_homepage_class_booking,
      what: 'Class bookings',
      isOffered: this.data.enable_class_booking,
    },
    {
      isOn: this.data.hide_homepage_store,
      what: 'Store',
      isOffered: this.data.mywebsite_show_clients_store,
    },
  ];
  /**
   * True hides the entry here as well, but these entries don't depend on a feature switch.
   */
  protected readonly entries = [
    { isOn: this.data.hide_calendar, what: 'My Bookings' },
    { isOn: this.data.hide_sessions, what: 'Session Booking' },
    { isOn: this.data.hide_classes, what: 'Class Booking' },
    { isOn: this.data.hide_workout, what: 'Workout' },
    { isOn: this.data.hide_nutrition, what: 'Nutrition' },
    { isOn: this.data.hide_assessments, what: 'Assessments' },
  ];
  /**
   * A landing page has no separate name, so its id fills both properties of a choice.
   */
  protected readonly landings = computed(() => landingsIn(this.source()).map((id) => ({ id, name: id })));
  protected readonly recipients = computed(() =>
    choicesIn(this.source()['client_submits_session_request_array']),
  );
  /**
   * The text contains HTML line breaks and a link, so it must be shown as markup. The site address
   * serves as both the target and the text of the link. Without an address the text is empty.
   */
  protected readonly textTooltipHomePageArea = computed(() => {
    const site = openExternalAddress(String(this.source()['siteurl'] ?? ''));
    return site
      ? `If selected, these will only hide from your<br/>Client Area homepage where the client hasn't<br/>logged in yet<br/>${markup`<a href="${site}">${site}</a>`}`
      : '';
  });

  /**
   * The dialog loads and saves the order by itself, so there is no result to wait for.
   */
  protected onOpenSortingStores(): void {
    void this.#modal.openModal(SortStore);
  }
}
