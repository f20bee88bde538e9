/*
 * Shows a modal with a single name field that creates a category of the given kind, or renames or
 * removes an existing one. Whether a category is passed in decides the mode: without one, the
 * texts say "Add" and the remove button is hidden. Saving checks the trimmed name and then leaves
 * the write to the merge service, while removing goes through the write service, which is given a
 * question to ask. Either way the modal closes itself only after a successful write, with isUpdate
 * set for whoever opened it.
 */
import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { trashOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { MessageConstants } from '@core/constants/message.constants';
import { MergeService, requireFound } from '@core/data/merge.service';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { markup } from '@core/records/markup';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FieldComponent } from '@core/ui/field/field.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { ServiceCategory } from '../catalogue.state';
import { KIND_TITLES } from '../catalogue.service';
import { type CategorizedType, ServiceCateService } from '../service-cate.service';

addIcons({ trashOutline });

const refused = MessageConstants.CLIENT_ERROR_MESSAGE;

/** Adds, renames or removes a category. */
@Component({
  selector: 'app-category-details',
  imports: [FieldComponent, FormsModule, IonIcon, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame [title]="(category() ? 'Edit ' : 'Add ') + kind() + ' Category'">
      @if (category()) {
        <button slot="end" type="button" class="bar-button" aria-label="Remove" (click)="remove()">
          <ion-icon name="trash-outline" />
        </button>
      }
      <app-field [label]="kind() + ' category name'" [isRequired]="true" [hasError]="errors.has('name')">
        <input type="text" maxlength="255" [(ngModel)]="name" (ngModelChange)="errors.clear()" />
      </app-field>
      <app-save-footer slot="foot" [text]="category() ? 'Save' : 'Add'" [save]="save" />
    </app-modal-frame>
  `,
})
export class CategoryDetails {
  readonly #merges = inject(MergeService);
  readonly #service = inject(ServiceCateService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly isUpdate: boolean }>();
  readonly type = input.required<CategorizedType>();
  readonly category = input<ServiceCategory>();
  protected readonly kind = computed(() => KIND_TITLES[this.type()]);
  /**
   * Linked rather than computed, because the text field writes to it. A new value of the category
   * input would replace what was typed.
   */
  protected readonly name = linkedSignal(() => this.category()?.name ?? '');
  protected readonly errors = new FieldErrors<'name'>();

  /**
   * An arrow function in a field, so that it keeps its "this" when the template hands it to the
   * footer as a value.
   */
  protected readonly save = async (): Promise<void> => {
    // Trimmed before the check, so that a name of three spaces reaches it as empty text, and "
    // Yoga " is passed on as "Yoga".
    const fields = { name: this.name().trim() };
    this.errors.require(fields, ['name']);
    if (!this.errors.check()) return;
    const category = this.category();
    // For an existing category, read lets the merge service fetch the current name besides the
    // opened and the typed one. For a new category it is false, as there is no stored record to
    // read.
    const saved = await this.#merges.save({
      opened: { name: category?.name ?? '' },
      typed: fields,
      read: category !== undefined && (() => this.#read(category.id)),
      // Uses the category captured above, so that the choice between edit and add can't change
      // while the save is running.
      send: (named) =>
        category
          ? this.#service.editCategory(category.id, named)
          : this.#service.addCategory(this.type(), named),
      names: { name: `${this.kind()} category name` },
      adds: category ? undefined : 'category',
      ok: `${this.kind()} category has been ${category ? 'updated' : 'added'}`,
      refused,
      ignoresServiceText: true,
    });
    // Without a successful save the modal stays open and keeps the typed name.
    if (saved) await this.handle.dismiss({ isUpdate: true });
  };

  /**
   * Gets the current name by loading the list of this kind and searching it by id. If the category
   * is no longer in it, requireFound receives undefined.
   */
  async #read(id: string): Promise<{ readonly name: string }> {
    const categories = await lastValueFrom(this.#service.getAll(this.type()));
    const { name } = requireFound(
      categories.find((other) => other.id === id),
      'category',
    );
    return { name };
  }

  protected async remove(): Promise<void> {
    const category = this.category();
    if (!category) return;
    const removed = await this.#writes.runWrite({
      ask: { message: markup`Are you sure you want to remove the "${category.name}" category?` },
      send: () => this.#service.removeCategory(category.id),
      ok: `${this.kind()} category has been removed`,
      refused,
      ignoresServiceText: true,
    });
    if (removed) await this.handle.dismiss({ isUpdate: true });
  }
}
