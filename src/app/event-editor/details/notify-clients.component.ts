/*
 * Shows a switch for email and one for SMS, each with a list of the clients it can reach and a
 * tick box for each. The draft's selected ids are matched with the known clients, and the result
 * is turned into two channel objects that the template draws in the same way. Switches and ticks
 * are written straight to the draft's signals, which in turn recompute the channels. Nothing is
 * sent from here.
 */
import { Component, type WritableSignal, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline } from 'ionicons/icons';
import { ClientAvatarComponent } from '@core/people/client-avatar.component';
import type { ClientModel } from '@core/people/client.model';
import { selectedCount } from '@core/records/selection-summary';
import { FORM } from '@core/ui/form';
import type { EventDraft } from '../event/event-draft';
import type { EventForm } from '../event/event-form';
import type { EventLists } from '../event/event-lists';
import { mailedText, notifiableClients } from './notified-clients';

// The template asks for this icon by its name, alert-circle-outline, so it has to be registered
// first.
addIcons({ alertCircleOutline });

/** Selects the clients to notify by email or SMS when the event is saved. */
@Component({
  selector: 'app-notify-clients',
  imports: [ClientAvatarComponent, FORM, IonIcon],
  template: `
    <h2 class="heading">Notify clients</h2>
    @if (lists().clients.isLoaded() && reachable().disableNotifyMessage; as reason) {
      <p class="warning"><ion-icon name="alert-circle-outline" aria-hidden="true" />{{ reason }}</p>
    } @else {
      @for (channel of channels(); track channel.title) {
        <app-switch-field [label]="channel.title" [(isOn)]="channel.isOn" />
        @if (channel.isOn()) {
          @if (channel.without) {
            <p class="warning">
              <ion-icon name="alert-circle-outline" aria-hidden="true" />
              <span [plain]="channel.warning + channel.without"></span>
            </p>
          }
          @if (channel.clients.length) {
            <p class="chosen" role="status" [class.warning]="!channel.chosen">
              @if (channel.chosen) {
                {{ selectedCount(channel.chosen, 'client') }}
              } @else {
                <ion-icon name="alert-circle-outline" aria-hidden="true" />
                Nobody is selected yet, so nothing will be sent.
              }
            </p>
            <p class="ticks-title">{{ channel.question }}</p>
            @for (client of channel.clients; track client.id) {
              <label class="row tick">
                <app-client-avatar [client]="client" [size]="36" />
                <span class="row-body">
                  <span class="row-title" [plain]="client.shownName"></span>
                  @if (channel.noteOf(client.id); as note) {
                    <span class="row-text">{{ note }}</span>
                  }
                </span>
                <input
                  #box
                  type="checkbox"
                  [checked]="channel.ticks()[client.id] ?? false"
                  (change)="channel.tick(client.id, box.checked)"
                />
              </label>
            }
          }
        }
      }
    }
  `,
  styles: `
    :host {
      display: block;
    }

    .heading {
      margin: 0;
      padding: 12px var(--side) 4px;
    }

    .warning,
    .chosen {
      margin: 12px var(--side);
    }

    /* The same height as the warning it replaces, so that the rows below don't move. */
    .chosen {
      font-size: 15px;
      line-height: 20px;
    }

    :host(.unknown) .chosen {
      visibility: hidden;
    }

    .ticks-title {
      margin: 14px var(--side) 4px;
      color: var(--text-2);
      font: 700 13px/18px var(--ion-font-family);
    }

    .row.tick {
      min-height: 52px;
      gap: 16px;
      padding-block: 6px;
      cursor: pointer;
    }
  `,
})
export class NotifyClientsComponent {
  /**
   * Holds the state that is edited here. The component keeps no copy, so a change shows in the
   * draft at once.
   */
  readonly draft = input.required<EventDraft>();
  /**
   * The template waits for the clients to load before it shows the reason why nobody can be
   * notified. Until then selected ids may not be found, and the reason would appear wrongly.
   */
  readonly lists = input.required<EventLists>();

  /**
   * Templates can only use members of the class, so the imported function is exposed as one.
   */
  protected readonly selectedCount = selectedCount;
  /**
   * Ids without a known client are dropped, and the others keep the order of selection.
   */
  protected readonly reachable = computed(() =>
    notifiableClients(this.draft().field.clientSelected(), this.lists().knownClients()),
  );
  /**
   * Reads both sets of ticks, so each tick builds new channel objects. The template tracks them by
   * title to keep the existing elements, so the titles must differ.
   */
  protected readonly channels = computed(() => {
    // Makes the change handler for one set of ticks. The object is copied because a signal only
    // notifies its readers of a new reference. Unticking stores false instead of removing the id:
    // withNotifiedClients ticks clients whose id is missing from texted, so { 2: false } stays
    // unticked, but {} would be ticked again.
    const tick = (ticks: WritableSignal<EventForm['mailed']>) => (id: string, isOn: boolean) =>
      ticks.update((current) => ({ ...current, [id]: isOn }));
    const { byMail, byPhone, withoutMail, withoutPhone } = this.reachable();
    const { field, record } = this.draft();
    // Counts from the listed clients, not from the ticks, which may still hold ids that are no
    // longer selected. With ticks for 1 and 9 and only client 1 listed, the result is 1.
    const chosen = (clients: readonly ClientModel[], ticks: EventForm['mailed']) =>
      clients.filter(({ id }) => ticks[id]).length;
    return [
      {
        title: 'Send email now',
        isOn: field.notify_clients,
        clients: byMail,
        chosen: chosen(byMail, field.mailed()),
        ticks: field.mailed,
        tick: tick(field.mailed),
        without: withoutMail,
        warning: 'There are selected clients without an email address: ',
        question: 'Select clients to email:',
        // An empty text hides the note, as for a client who wasn't emailed about this booking.
        noteOf: (id: string) => mailedText(record().event_clients, id),
      },
      {
        title: 'Send SMS now',
        isOn: field.notify_clients_sms,
        clients: byPhone,
        chosen: chosen(byPhone, field.texted()),
        ticks: field.texted,
        tick: tick(field.texted),
        without: withoutPhone,
        warning: 'There are selected clients without mobile phone numbers: ',
        question: 'Select clients to SMS:',
        // SMS has no note, but the template calls this for both channels.
        noteOf: () => '',
      },
    ];
  });
}
