/*
 * Lists the recurring payments of a client page and builds the menu of each from the flags on its
 * row. Pausing and editing are left to the page, removing a pause and resuming to the recurring
 * service, while cancelling and deleting are confirmed and sent from here. A change made here or
 * through the service is reported to the page by `onRecurringChange`.
 */
import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  banOutline,
  calendarOutline,
  closeCircleOutline,
  createOutline,
  ellipsisVertical,
  pauseCircleOutline,
  refreshOutline,
  trashOutline,
} from 'ionicons/icons';
import { type Write, WriteService } from '@core/data/write.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import type { MenuAction } from '@core/ui/action-menu/action-menu.component';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import type { RecurringPayment } from '@app/finances/recurring/recurring-payment';
import { RecurringPaymentService } from '@app/finances/recurring/recurring-payment.service';
import { RecurringRowBodyComponent } from '@app/finances/recurring/recurring-row-body.component';
import { nameOf } from '@app/finances/recurring/recurring-schedule';
import type { ClientGatewayPage } from '../client-gateway-page';

addIcons({
  banOutline,
  calendarOutline,
  closeCircleOutline,
  createOutline,
  ellipsisVertical,
  pauseCircleOutline,
  refreshOutline,
  trashOutline,
});

/** A client's recurring payments, each with a menu. */
@Component({
  selector: 'app-clients-recurring-card-payments-component',
  imports: [IonIcon, ListFrameComponent, PlainDirective, RecurringRowBodyComponent],
  templateUrl: './clients-recurring-card-payments.component.html',
  styles: ':host { display: contents; }',
})
export class ClientsRecurringCardPaymentsComponent {
  readonly #recurring = inject(RecurringPaymentService);
  readonly #menu = inject(ActionMenuService);
  readonly #writes = inject(WriteService);

  readonly page = input.required<ClientGatewayPage>();

  /**
   * Uses the same list as the menu itself, so a row can't offer a menu in which nothing is shown.
   * Building the list runs none of its actions.
   */
  protected hasActions(row: RecurringPayment): boolean {
    return this.#actions(row).some(({ isShown }) => isShown);
  }

  /**
   * Hidden actions are passed along too, with `isShown` false, so the menu has to respect that
   * flag.
   */
  protected open(row: RecurringPayment): Promise<void> {
    return this.#menu.open(nameOf(row), this.#actions(row));
  }

  #actions(row: RecurringPayment): readonly MenuAction[] {
    const page = this.page();
    // A callback for the service, which reports a change through it. `void` drops the promise, so
    // the service can't wait for the page to finish.
    const change = () => void page.onRecurringChange();
    const actions: readonly MenuAction[] = [
      {
        text: 'Cancel',
        icon: 'ban-outline',
        isShown: row.isAllowCancel,
        isDanger: true,
        act: () => this.#cancel(row),
      },
      {
        text: 'Remove pause',
        icon: 'close-circle-outline',
        isShown: row.isAllowPauseOption,
        // Shares its flag with "Change pause", so the two are offered together.
        act: () => this.#recurring.onRemovePause(row, change),
      },
      {
        text: row.isAllowPauseOption ? 'Change pause' : 'Pause',
        icon: 'pause-circle-outline',
        isShown: row.isAllowPauseOption || row.isAllowPause,
        // One call serves both labels. With `isAllowPauseOption` the entry reads "Change pause";
        // with only `isAllowPause` it reads "Pause"; with neither it is hidden.
        act: () => page.pauseRecurring(row),
      },
      {
        text: 'Resume',
        icon: 'refresh-outline',
        isShown: row.isAllowResume,
        act: () => this.#recurring.onResume(row, page.client(), change),
      },
      {
        text: 'Delete',
        icon: 'trash-outline',
        isShown: row.isAllowDelete,
        isDanger: true,
        act: () => this.#delete(row),
      },
      {
        text: 'Edit',
        icon: 'create-outline',
        isShown: row.isAllowEdit,
        // The second argument is what separates editing from viewing: "View schedule" makes the
        // same call without it.
        act: () => page.openRecurring(row, true),
      },
    ];
    // Without permission to add payments, the changing actions are left out whatever the row's
    // flags say. Only "View schedule" remains, and if `isAllowEdit` is false as well, `hasActions`
    // returns false.
    return [
      ...(page.isAllowAddPayment ? actions : []),
      {
        text: 'View schedule',
        icon: 'calendar-outline',
        isShown: row.isAllowEdit,
        act: () => page.openRecurring(row),
      },
    ];
  }

  /**
   * Needs only the id, as the page fetches the new state afterwards. The question and the request
   * go to `#end` as one write, so nothing is sent before the user agrees.
   */
  #cancel({ id }: RecurringPayment): Promise<void> {
    return this.#end({
      ask: {
        header: 'Cancel recurring payment',
        message: 'Are you sure you want to cancel this recurring payment?',
      },
      send: () => this.#recurring.cancelRecurringPayment(id),
      ok: 'Recurring payment has been cancelled successfully',
    });
  }

  #delete({ id }: RecurringPayment): Promise<void> {
    return this.#end({
      ask: {
        header: 'Remove recurring payment',
        message: 'Are you sure you want to remove this recurring payment?',
      },
      send: () => this.#recurring.deleteRecurringPayment(id),
      ok: 'Recurring payment has been removed successfully',
    });
  }

  /**
   * Shared by cancelling and deleting. The page is told only if the write succeeded; after a
   * refusal or a declined question it is left as it is.
   */
  async #end(write: Write): Promise<void> {
    if (await this.#writes.runWrite(write)) await this.page().onRecurringChange();
  }
}
