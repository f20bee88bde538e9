/*
 * Puts the messaging tabs of a client under one header, footer and pull-to-refresh. The active tab
 * is held in a state slice, and the current form, the button and the target of a refresh follow
 * from it. Email and SMS forms are rendered as soon as there is a client, the other two once their
 * tab has been opened. Leaving through the header and going back after a save both consider the
 * forms of hidden tabs too, so that input there isn't lost unnoticed.
 */
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TrainerConstants } from '@core/constants/trainer.constants';
import { ClientPage } from '@core/page/client-page';
import { mayLeaveTabs } from '@core/page/leave-tabs';
import { BusinessService } from '@core/people/business.service';
import { clientSlice } from '@core/state/slice';
import { PageHeaderComponent } from '@core/ui/page-header/page-header.component';
import { PullToRefreshComponent } from '@core/ui/pull-to-refresh/pull-to-refresh.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { ClientMessageComponent } from './client-message.component';
import { ClientPreferencesComponent } from './client-preferences.component';
import { ClientRemindersComponent } from './client-reminders.component';
import type { MessagingTab } from './messaging-tab';

const EMAIL_TAB = 'client_messaging_email_tab';
const SMS_TAB = 'client_messaging_sms_tab';
const NOTIFICATION_SETTING_TAB = 'notification_setting_tab';
const COMMUNICATION_PREFERENCES_TAB = 'notification_communication_preferences_tab';

/**
 * In display order. The keys stay literal types through "as const", and Tab is derived from them,
 * so a tab added here doesn't compile until #forms has an entry for it.
 */
const MESSAGING_TABS = [
  { key: EMAIL_TAB, title: 'Email' },
  { key: SMS_TAB, title: 'SMS text' },
  { key: NOTIFICATION_SETTING_TAB, title: 'Notifications' },
  { key: COMMUNICATION_PREFERENCES_TAB, title: 'Preferences' },
] as const;
type Tab = (typeof MESSAGING_TABS)[number]['key'];

class ClientMessagingState {
  /**
   * Email is a start that works for every user, as the SMS tab can be filtered out.
   */
  readonly activeTab = signal<Tab>(EMAIL_TAB);
}
const clientMessaging = clientSlice(() => new ClientMessagingState());

/** Sends messages to the open client, and sets their reminders and communication preferences. */
@Component({
  selector: 'app-clients-messaging',
  imports: [
    ClientMessageComponent,
    ClientPreferencesComponent,
    ClientRemindersComponent,
    IonContent,
    PageHeaderComponent,
    PullToRefreshComponent,
    SaveFooterComponent,
    SegmentComponent,
  ],
  template: `
    <app-page-header title="Messaging" [subtitle]="clientName()" [back]="onBack" [mayLeave]="mayLeave">
      <app-segment slot="below" [options]="tabs" [chosen]="tab()" (chosenChange)="choose($event)" />
    </app-page-header>
    <ion-content class="form">
      <app-pull-to-refresh slot="fixed" [load]="refresh" />
      <!-- Another client gets new forms. Opened tabs stay rendered, so that their input is kept. -->
      @for (one of people(); track one.id) {
        <app-client-message #email channel="email" [client]="one" [hidden]="tab() !== EMAIL_TAB" />
        <app-client-message #sms channel="sms" [client]="one" [hidden]="tab() !== SMS_TAB" />
        @if (opened().has(NOTIFICATION_SETTING_TAB)) {
          <app-client-reminders [client]="one" [hidden]="tab() !== NOTIFICATION_SETTING_TAB" />
        }
        @if (opened().has(COMMUNICATION_PREFERENCES_TAB)) {
          <app-client-preferences [client]="one" [hidden]="tab() !== COMMUNICATION_PREFERENCES_TAB" />
        }
      }
    </ion-content>
    @if (current(); as form) {
      @if (form.button) {
        <app-save-footer [text]="form.button" [disabled]="!form.canSave()" [save]="onSend" />
      }
    }
  `,
})
export default class ClientsMessagingPage extends ClientPage {
  /** Text messages cost the business money. */
  readonly #maySendSms = inject(BusinessService).trainerAllowed(TrainerConstants.MESSAGING_PERMISSION);
  /**
   * Without the permission, SMS is missing from the segment and also from #written, which goes
   * through this list. The permission has to be initialised above it.
   */
  protected readonly tabs = MESSAGING_TABS.filter(({ key }) => key !== SMS_TAB || this.#maySendSms);
  /**
   * Templates only see members of the class, so the constants are repeated as fields.
   */
  protected readonly EMAIL_TAB = EMAIL_TAB;
  protected readonly SMS_TAB = SMS_TAB;
  protected readonly NOTIFICATION_SETTING_TAB = NOTIFICATION_SETTING_TAB;
  protected readonly COMMUNICATION_PREFERENCES_TAB = COMMUNICATION_PREFERENCES_TAB;
  protected readonly people = computed(() => (this.client().id ? [this.client()] : []));
  protected readonly tab = computed(() => this.state.of(clientMessaging).activeTab());
  /**
   * Tabs are added but not removed. After a change of client, those opened before are rendered for
   * the new client as well.
   */
  protected readonly opened = signal<ReadonlySet<Tab>>(new Set());

  protected readonly content = viewChild.required(IonContent);
  /**
   * Undefined until there is a client to render the form for. The queries for the last two tabs
   * also wait until the tab is opened.
   */
  protected readonly email = viewChild<ClientMessageComponent>('email');
  protected readonly sms = viewChild<ClientMessageComponent>('sms');
  protected readonly reminders = viewChild(ClientRemindersComponent);
  protected readonly preferences = viewChild(ClientPreferencesComponent);
  readonly #forms = computed((): Readonly<Record<Tab, MessagingTab | undefined>> => ({
    [EMAIL_TAB]: this.email(),
    [SMS_TAB]: this.sms(),
    [NOTIFICATION_SETTING_TAB]: this.reminders(),
    [COMMUNICATION_PREFERENCES_TAB]: this.preferences(),
  }));
  protected readonly current = computed(() => this.#forms()[this.tab()]);
  /**
   * Pairs the key of a tab with its form, and skips tabs that aren't rendered, as they can't hold
   * input. If only email and SMS have been rendered, the list has two pairs.
   */
  readonly #written = () =>
    this.tabs.flatMap(({ key }) => {
      const edited = this.#forms()[key]?.edited;
      return edited ? [[key, edited] as const] : [];
    });
  /**
   * The callback lets the check switch tabs in the same way as a tap on the segment.
   */
  readonly mayLeave = (): Promise<boolean> => mayLeaveTabs(this.#written(), (tab) => this.choose(tab));

  /**
   * The active tab may already be one that is rendered only once opened. Without this it would be
   * chosen but stay blank.
   */
  protected onClientEnter(): void {
    this.#open(this.tab());
  }

  protected readonly onBack = (): unknown => this.navParams.goBack('/tabs/clients');

  /**
   * No choice counts as email. The tab is also marked as opened here, as setting it active alone
   * wouldn't render its form.
   */
  protected choose(tab: Tab | null): void {
    this.state.of(clientMessaging).activeTab.set(tab ?? EMAIL_TAB);
    this.#open(tab ?? EMAIL_TAB);
    void this.content().scrollToTop(500);
  }

  /**
   * Makes a new set, because adding to the old one wouldn't notify the signal. Only SMS is
   * refreshed on each visit, for its balance; reminders and preferences load when they are
   * created, and another load isn't started over their input.
   */
  #open(tab: Tab): void {
    this.opened.update((opened) => new Set([...opened, tab]));
    if (tab === SMS_TAB) void this.sms()?.refresh();
  }

  /**
   * Returns the promise of the tab's refresh, so the caller can wait for it.
   */
  protected readonly refresh = (): unknown => this.current()?.refresh?.();

  protected readonly onSend = async (): Promise<void> => {
    const isDone = await this.current()?.save();
    // Looks at the forms after the save. If an email was sent while an SMS is still half written,
    // the page stays open.
    const isWaiting = this.#written().some(([, edited]) => edited.hasUnsavedInput());
    // Saving takes time, and the user may have moved on meanwhile. Going back then would act on a
    // different page.
    if (isDone && !isWaiting && this.isOnTop()) await this.onBack();
  };
}
