import { Component, ElementRef, inject, input, linkedSignal, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { checkmarkOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { Guard } from '@core/feedback/guard';
import { LoaderService } from '@core/feedback/loader.service';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import type { ClientModel } from '@core/people/client.model';
import { readNumber } from '@core/records/money';
import { TypedAmounts } from '@core/ui/controls/typed-amounts.service';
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

/** Chooses what a client is billed for, and hands over the lines that are new. The way back does so too. */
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
          @case ('custom') {
            <app-custom-tab [added]="own()" (add)="keep($event)" />
          }
        }
      </div>
    </app-modal-frame>
  `,
  styles: `
    .tab {
      display: flex;
      flex: 1;
      min-height: 0;
    }

    /* The filters beneath the tabs belong to the header: its line comes after them. */
    .strips {
      --header-line: transparent;
    }
  `,
})
export class SelectInvoiceItemsModal {
  readonly #amounts = inject(TypedAmounts);
  readonly #element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly #guard = new Guard();
  readonly #invoices = inject(InvoiceService);
  readonly #loader = inject(LoaderService);
  readonly #toast = inject(ToastService);
  readonly handle = injectModal<readonly InvoiceLine[]>();

  readonly client = input.required<ClientModel>();
  /** What stands on the invoice already. */
  readonly selectedInvoiceItems = input<readonly InvoiceLine[]>([]);

  protected readonly tabs = TABS;
  protected readonly activeTab = signal<InvoiceItemType | 'custom' | null>('event');
  protected readonly selectItems = {
    event: this.#chosen('event'),
    package: this.#chosen('package'),
    membership: this.#chosen('membership'),
    product: this.#chosen('product'),
  };
  protected readonly own = signal<readonly InvoiceLine[]>([]);
  protected readonly customTab = viewChild(CustomTab);

  #chosen(type: InvoiceItemType) {
    return linkedSignal<ReadonlySet<string>>(
      () => new Set(this.selectedInvoiceItems().flatMap((line) => (line.type === type && line.id) || [])),
    );
  }

  protected keep(line: InvoiceLine): void {
    this.own.update((lines) => [...lines, line]);
  }

  /** What was typed for an item of the business's own is meant, also without its button. */
  protected async add(): Promise<void> {
    if (!this.#amounts.areTaken(this.#element)) return;
    const custom = this.customTab();
    if (!custom?.isBegun() || custom.save()) await this.#handOver();
  }

  protected readonly leave = async (): Promise<void> => {
    const custom = this.customTab();
    if (custom?.isComplete()) custom.save();
    await this.#handOver();
  };

  async #handOver(): Promise<void> {
    await this.#guard.run(async () => {
      const further = await this.#further();
      await this.handle.dismiss([...further, ...this.own()]);
    });
  }

  async #further(): Promise<readonly InvoiceLine[]> {
    const known = new Set(this.selectedInvoiceItems().map(({ key }) => key));
    const asked = InvoiceConstants.PICKED_IDS_FIELDS.map(([type, field]) => {
      const ids = [...this.selectItems[type]()];
      return [field, ids.filter((id) => !known.has(`${type} ${id}`))] as const;
    });
    const count = asked.reduce((sum, [, ids]) => sum + ids.length, 0);
    if (!count) return [];
    const request = { cid: this.client().id, ...Object.fromEntries(asked) };
    const items = await this.#loader.during(() => lastValueFrom(this.#invoices.getInvoiceItems(request)));
    if (items.length < count) this.#toast.danger('Some items are no longer there');
    return items.map(({ id, type, description, original_cost }) =>
      toLine({ id: String(id), type, description, original_cost: readNumber(original_cost) }),
    );
  }
}
