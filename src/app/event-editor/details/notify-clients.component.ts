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
import { mailedText, notifiableClients } from './notified-clients';

addIcons({ alertCircleOutline });

/** Decides who is told of the event when it is saved, by e-mail and by SMS. */
@Component({
  selector: 'app-notify-clients',
  imports: [ClientAvatarComponent, FORM, IonIcon],
  template: `
    <h2 class="heading">Notify clients</h2>
    @if (told().disableNotifyMessage; as reason) {
      <p class="warning"><ion-icon name="alert-circle-outline" aria-hidden="true" />{{ reason }}</p>
    } @else {
      @for (way of ways(); track way.title) {
        <app-switch-field [label]="way.title" [(isOn)]="way.isOn" />
        @if (way.isOn()) {
          @if (way.without) {
            <p class="warning">
              <ion-icon name="alert-circle-outline" aria-hidden="true" />
              <span [plain]="way.warning + way.without"></span>
            </p>
          }
          @if (way.clients.length) {
            <p class="chosen" role="status" [class.warning]="!way.chosen">
              @if (way.chosen) {
                {{ selectedCount(way.chosen, 'client') }}
              } @else {
                <ion-icon name="alert-circle-outline" aria-hidden="true" />
                Nobody is selected yet: nothing will be sent.
              }
            </p>
            <p class="ticks-title">{{ way.question }}</p>
            @for (client of way.clients; track client.id) {
              <label class="row tick">
                <app-client-avatar [client]="client" [size]="36" />
                <span class="row-body">
                  <span class="row-title" [plain]="client.shownName"></span>
                  @if (way.noteOf(client.id); as note) {
                    <span class="row-text">{{ note }}</span>
                  }
                </span>
                <input
                  #box
                  type="checkbox"
                  [checked]="way.ticks()[client.id] ?? false"
                  (change)="way.tick(client.id, box.checked)"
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

    /* As high as the warning in its place: the rows below stay under the finger. */
    .chosen {
      font-size: 15px;
      line-height: 20px;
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
  readonly draft = input.required<EventDraft>();
  readonly clients = input.required<readonly ClientModel[]>();

  protected readonly selectedCount = selectedCount;
  protected readonly told = computed(() =>
    notifiableClients(this.draft().field.clientSelected(), this.clients()),
  );
  protected readonly ways = computed(() => {
    const tick = (ticks: WritableSignal<EventForm['mailed']>) => (id: string, isOn: boolean) =>
      ticks.update((current) => ({ ...current, [id]: isOn }));
    const { byMail, byPhone, withoutMail, withoutPhone } = this.told();
    const { field, record } = this.draft();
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
        noteOf: () => '',
      },
    ];
  });
}
