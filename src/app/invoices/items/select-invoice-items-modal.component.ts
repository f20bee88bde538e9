/*
 * Lets the user pick billable items from four lists or type custom ones, and closes with the lines
 * to add to the invoice. The lists only share sets of ids with this modal through `selectItems`;
 * the details of new ids are fetched in one request on closing, and custom lines are appended
 * after them. The button and the way back both lead to `#close`, once any typed custom item has
 * been saved or given up.
 */
import { Component, inject, input, linkedSignal, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { AlertService } from '@core/feedback/alert.service';
import { Guard } from '@core/feedback/guard';
import { LoaderService } from '@core/feedback/loader.service';
import { injectModal } from '@core/feedback/modal.service';
import { SAVE_CHANGES } from '@core/feedback/save-changes';
import { ToastService } from '@core/feedback/toast.service';
import type { ClientModel } from '@core/people/client.model';
import { readNumber } from '@core/records/money';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SegmentComponent, type SegmentOption } from '@core/ui/segment/segment.component';
import { InvoiceConstants, type InvoiceItemType } from '../invoice.constants';
import { type InvoiceLine, toLine } from '../invoice-line';
import { InvoiceService } from '../invoice.service';
import { CustomTab } from './custom-tab.component';
import { MembershipTab } from './membership-tab.component';
import { PackageTab } from './package-tab.component';
import { ProductTab } from './product-tab.component';
import { SessionList } from './session-list.component';

addIcons({ checkmarkOutline });

const TABS: readonly SegmentOption<InvoiceItemType | 'custom'>[] = [
  { key: 'event', title: 'Session/Class' },
  { key: 'package', title: 'Package' },
  { key: 'membership', title: 'Membership' },
  { key: 'product', title: 'Product' },
  { key: 'custom', title: 'Other (custom item)' },
];

/** Selects the items to invoice. Closes with the new lines, even when going back. */
@Component({
  selector: 'app-select-invoice-items-modal',
  imports: [
    CustomTab,
    IonIcon,
    MembershipTab,
    ModalFrameComponent,
    PackageTab,
    ProductTab,
    SegmentComponent,
    SessionList,
  ],
  template: `
    <app-modal-frame
      title="Add Items"
      [isBare]="true"
      [back]="leave"
      [class.strips]="activeTab() !== 'custom'"
    >
      <button slot="end" type="button" class="bar-button" aria-label="Add" (click)="add()">
        <ion-icon name="checkmark-outline" />
      </button>
      <app-segment slot="below" [options]="tabs" [(chosen)]="activeTab" />
      <div class="tab" ngProjectAs="app-list-frame">
        @switch (activeTab()) {
          @case ('event') {
            <app-session-list [client]="client()" [(selectItems)]="selectItems.event" />
          }
          @case ('package') {
            <app-package-tab [client]="client()" [(selectItems)]="selectItems.package" />
          }
          @case ('membership') {
            <app-membership-tab [client]="client()" [(selectItems)]="selectItems.membership" />
          }
          @case ('product') {
            <app-product-tab [client]="client()" [(selectItems)]="selectItems.product" />
          }
        }
        <!-- Only hidden, so that typed input is kept. -->
        <app-custom-tab
          [hidden]="activeTab() !== 'custom'"
          [added]="customLines()"
          (add)="addCustom($event)"
        />
      </div>
    </app-modal-frame>
  `,
  styles: `
    .tab {
      display: flex;
      flex: 1;
      min-height: 0;
    }

    [hidden] {
      display: none;
    }

    /* The filters below the tabs are part of the header, so its border is below them. */
    .strips {
      --header-line: transparent;
    }
  `,
})
export class SelectInvoiceItemsModal {
  readonly #alert = inject(AlertService);
  readonly #guard = new Guard();
  readonly #invoices = inject(InvoiceService);
  readonly #loader = inject(LoaderService);
  readonly #toast = inject(ToastService);
  readonly handle = injectModal<readonly InvoiceLine[]>();

  readonly client = input.required<ClientModel>();
  /** The lines already on the invoice. */
  readonly selectedInvoiceItems = input<readonly InvoiceLine[]>([]);

  protected readonly tabs = TABS;
  protected readonly activeTab = signal<InvoiceItemType | 'custom' | null>('event');
  protected readonly selectItems = {
    event: this.#selectedIds('event'),
    package: this.#selectedIds('package'),
    membership: this.#selectedIds('membership'),
    product: this.#selectedIds('product'),
  };
  protected readonly customLines = signal<readonly InvoiceLine[]>([]);
  /**
   * Can be required because the custom tab is only hidden, not removed, so its state can be read
   * while another tab is shown.
   */
  protected readonly customTab = viewChild.required(CustomTab);

  #selectedIds(type: InvoiceItemType) {
    // Collects the ids of one type; other lines and lines without an id give an empty array, which
    // `flatMap` drops. With lines for package 7 and product 3, the package set is {7}. The tabs
    // can write to it, but a change of `selectedInvoiceItems` computes it again and discards the
    // user's choices.
    return linkedSignal<ReadonlySet<string>>(
      () => new Set(this.selectedInvoiceItems().flatMap((line) => (line.type === type && line.id) || [])),
    );
  }

  protected addCustom(line: InvoiceLine): void {
    // Builds a new array, because a signal doesn't notify its readers if the reference stays the
    // same.
    this.customLines.update((lines) => [...lines, line]);
  }

  /** Includes a custom item that was typed but not added yet. */
  protected async add(): Promise<void> {
    // If saving fails, the modal stays open and switches to the custom tab, where the input has to
    // be completed. If it succeeds, `addCustom` has already stored the line when `#close` reads
    // `customLines`, because outputs emit synchronously.
    const custom = this.customTab();
    if (custom.isStarted() && !custom.save()) this.activeTab.set('custom');
    else await this.#close();
  }

  /**
   * Asks only if a custom item was started but can't be saved yet; a complete one is added without
   * a question. For an unfinished item, "yes" leads back to the form through `add`, while "no"
   * gives up that item but still closes with everything else. Any other answer leaves the modal as
   * it is.
   */
  protected readonly leave = async (): Promise<void> => {
    const custom = this.customTab();
    const isIncomplete = custom.isStarted() && !custom.isComplete();
    const answer = isIncomplete ? await this.#alert.ask(SAVE_CHANGES) : 'yes';
    if (answer === 'yes') await this.add();
    if (answer === 'no') await this.#close();
  };

  async #close(): Promise<void> {
    // The request and the dismissal run under one guard, because the user can trigger closing
    // again while the items are loading.
    await this.#guard.run(async () => {
      const newLines = await this.#loadNewLines();
      await this.handle.dismiss([...newLines, ...this.customLines()]);
    });
  }

  async #loadNewLines(): Promise<readonly InvoiceLine[]> {
    // Keys combine type and id, as in `package 7`, so that equal ids of different types don't
    // collide. If package 7 is on the invoice and 7 and 9 are selected, only 9 is requested.
    const existing = new Set(this.selectedInvoiceItems().map(({ key }) => key));
    const requested = InvoiceConstants.PICKED_IDS_FIELDS.map(([type, field]) => {
      const ids = [...this.selectItems[type]()];
      return [field, ids.filter((id) => !existing.has(`${type} ${id}`))] as const;
    });
    const count = requested.reduce((sum, [, ids]) => sum + ids.length, 0);
    // Without new ids no request is sent, but `#close` still returns the custom lines.
    if (!count) return [];
    const request = { cid: this.client().id, ...Object.fromEntries(requested) };
    const items = await this.#loader.during(() => lastValueFrom(this.#invoices.getInvoiceItems(request)));
    // A shortfall is reported but doesn't stop the process: with 3 ids requested and 2 items
    // returned, the message appears and 2 lines are added.
    if (items.length < count) this.#toast.danger('Some items no longer exist');
    return items.map(({ id, type, description, original_cost }) =>
      toLine({ id: String(id), type, description, original_cost: readNumber(original_cost) }),
    );
  }
}
