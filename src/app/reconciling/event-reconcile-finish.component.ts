import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline } from 'ionicons/icons';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { SafePipe } from '@core/pipes/safe.pipe';
import { markup } from '@core/records/markup';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';

addIcons({ alertCircleOutline });

/** What finishing will record for the clients who are still open. */
export interface FinishData {
  /** The service's word for the event. */
  readonly class_type?: string;
  readonly not_finished?: number;
  /** How many of them will count as attended: all, unless the service says otherwise. */
  readonly attended?: number;
  /** Markup. */
  readonly clients_titles?: readonly string[];
}

/** Says what finishing does to clients who haven't been reconciled, and asks. */
@Component({
  selector: 'app-event-reconcile-finish-component',
  imports: [IonIcon, ModalFrameComponent, SafePipe, SaveFooterComponent],
  template: `
    <app-modal-frame [title]="title()">
      <p class="notice">
        <ion-icon name="alert-circle-outline" />
        <span [innerHTML]="notice() | safe"></span>
      </p>
      <h2>The following will apply if you continue:</h2>
      <ul>
        @for (client of finishData().clients_titles; track $index) {
          <li class="row plain" [innerHTML]="client | safe"></li>
        }
      </ul>
      <app-save-footer slot="foot" text="Finish reconciling all clients" [save]="onClose" />
    </app-modal-frame>
  `,
  styles: `
    /* Too long to be all red. */
    .notice {
      display: flex;
      gap: 8px;
      padding: 16px var(--side);
      font-size: 15px;
      line-height: 20px;
    }

    ion-icon {
      flex: none;
      color: var(--danger);
      font-size: 20px;
    }

    h2 {
      padding: 8px var(--side);
      font: 700 16px/21px var(--ion-font-family);
    }

    ul {
      padding: 0;
      margin: 0;
      list-style: none;
    }

    li {
      min-height: 48px;
    }
  `,
})
export class EventReconcileFinishComponent {
  readonly handle = injectModal<{ readonly dismissed: true; readonly isConfirm: true }>();

  readonly finishData = input<FinishData>({});
  protected readonly title = computed(() => `Finish reconciling the ${this.finishData().class_type ?? ''}`);
  protected readonly notice = computed(() => {
    const { not_finished = 0, attended = not_finished, class_type } = this.finishData();
    const who = attended === not_finished ? 'they' : `${attended} of them`;
    const marked = attended ? `${who} will be marked as 'Attended' and ` : '';
    return markup`You haven't finished reconciling ${not_finished} of the clients in this ${class_type}. If you continue ${marked}no manual payment will be recorded.`;
  });

  constructor() {
    closeWithPage(this.handle);
  }

  protected readonly onClose = () => this.handle.dismiss({ dismissed: true, isConfirm: true });
}
