/*
 * Lists promo codes of one service type in a modal and lets the user add, edit or delete them. It
 * works on its own copy of the list that was passed in, and every change to that copy goes through
 * one method, which also marks the cached data as outdated. On leaving, the opener gets the new
 * list only if the copy was replaced, so changes must create a new array instead of altering the
 * old one.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { addOutline, createOutline, ellipsisVertical, trashOutline } from 'ionicons/icons';
import { SelectionList } from '@core/data/selection-list';
import { WriteService } from '@core/data/write.service';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { isEqual } from '@core/records/objects';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { SelectionFrameComponent } from '@core/ui/selection-frame/selection-frame.component';
import type { ServiceType } from '../service-cate.service';
import { PromoCodeModel } from './promo-code.model';
import { PromoCodeService } from './promo-code.service';
import { ServicesPromoCodeComponent } from './services-promo-code.component';

addIcons({ addOutline, createOutline, ellipsisVertical, trashOutline });

export interface ManagedPromoCodes {
  readonly dismissed: true;
  /** The latest codes. Only set if any have changed. */
  readonly promoCodes?: readonly PromoCodeModel[];
}

/** Lists the promo codes for products, packages or memberships, for editing. */
@Component({
  selector: 'app-services-promo-code-list-component',
  imports: [PlainDirective, IonIcon, SelectionFrameComponent],
  template: `
    <app-selection-frame
      title="Manage promo codes"
      notice="No Promo Code found"
      moreText="Loading more promo codes..."
      [action]="hasCodes() ? '' : 'Add promo code'"
      [list]="list"
      [back]="leave"
      (add)="open()"
    >
      <button slot="end" type="button" class="bar-button" aria-label="Add promo code" (click)="open()">
        <ion-icon name="add-outline" />
      </button>
      @for (code of list.shown(); track code.id) {
        <button type="button" class="row plain" (click)="openMenu(code)">
          <span class="row-body"><span class="row-title" [plain]="code.fullStr"></span></span>
          <ion-icon class="row-icon" name="ellipsis-vertical" />
        </button>
      }
    </app-selection-frame>
  `,
})
export class ServicesPromoCodeListComponent {
  readonly #menu = inject(ActionMenuService);
  readonly #modal = inject(ModalService);
  readonly #service = inject(PromoCodeService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<ManagedPromoCodes>();
  readonly promoCodes = input<readonly PromoCodeModel[]>([]);
  readonly serviceType = input.required<ServiceType>();

  /**
   * Starts as the very array of the input, which leave relies on to detect changes.
   */
  readonly #codes = linkedSignal(() => this.promoCodes());
  protected readonly hasCodes = computed(() => this.#codes().length > 0);
  protected readonly list = new SelectionList({
    all: this.#codes,
    // The fallback is for the type only, as the id is optional in the model.
    idOf: ({ id }) => id ?? '',
    textOf: ({ fullStr }) => fullStr,
  });

  /**
   * Compares the arrays by identity. If nothing was changed, both are the same array, the spread
   * of false adds nothing and the result is just the dismissed flag.
   */
  protected readonly leave = (): unknown => {
    const promoCodes = this.#codes();
    return this.handle.dismiss({
      dismissed: true,
      ...(promoCodes !== this.promoCodes() && { promoCodes }),
    });
  };

  protected openMenu(code: PromoCodeModel): void {
    void this.#menu.open(code.fullStr, [
      { text: 'Edit', icon: 'create-outline', act: () => this.open(code) },
      { text: 'Delete', icon: 'trash-outline', isDanger: true, act: () => this.#remove(code) },
    ]);
  }

  /**
   * Without an argument it starts from an empty code, whose missing id later marks it as an
   * addition.
   */
  protected async open(promoCode = new PromoCodeModel()): Promise<void> {
    const inputs = { promoCode, serviceType: this.serviceType() };
    const saved = (await this.#modal.openModal(ServicesPromoCodeComponent, inputs, 'modal-popup'))?.promoCode;
    // No saved code means that the modal was cancelled or the save didn't succeed.
    if (!saved) return this.#reloadIfChanged();
    // An edit replaces the code with the same id in its place, while a new code goes to the end:
    // codes 1 and 2 plus a saved 3 become 1, 2, 3.
    this.#change((codes) =>
      promoCode.id ? codes.map((code) => (code.id === saved.id ? saved : code)) : [...codes, saved],
    );
  }

  /** Saving may have failed because the code was deleted or already exists, so check for changes. */
  async #reloadIfChanged(): Promise<void> {
    // If this request fails, the list stays as it is and no error is raised.
    const codes = await this.#service.getLatestByService(this.serviceType()).catch(() => null);
    // Compares by content, because freshly loaded records are new objects. Without this check,
    // each cancelled edit would clear the search and count as a change.
    if (codes && !isEqual(codes, this.#codes())) this.#change(() => codes);
  }

  async #remove({ id = '' }: PromoCodeModel): Promise<void> {
    const message = `Are you sure you want to remove this promo code for all ${this.serviceType()}s?`;
    const removed = await this.#writes.runWrite({
      ask: { message },
      send: () => this.#service.delete(id),
      rule: 'result',
      ok: 'Promo code removed successfully',
      refused: "Can't remove promo code",
      ignoresServiceText: true,
    });
    // Runs only after a successful delete, so a declined or refused one leaves the row in place.
    if (removed) this.#change((codes) => codes.filter((code) => code.id !== id));
  }

  /** Clears the search, so that the changed code is visible. */
  #change(change: (codes: readonly PromoCodeModel[]) => readonly PromoCodeModel[]): void {
    // Marks the type's items and the stored codes as outdated before the visible list is updated.
    this.#service.markChanged(this.serviceType());
    this.#codes.update(change);
    this.list.text.set('');
  }
}
