import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import type { Observable } from 'rxjs';
import type { Reply } from '@core/data/reply';
import { MergeService } from '@core/data/merge.service';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { FORM } from '../form';
import { type PopupAnswer, PopupFrameComponent } from '../popup-frame/popup-frame.component';

interface Entry {
  readonly id?: string | null;
  readonly name?: string;
}

/** One of the business's lists whose entries are only names, such as categories. */
interface NamedList {
  readonly texts: {
    /** e.g. "location" */
    readonly noun: string;
    /** Completes "Please enter …" if the name is empty. */
    readonly missing: string;
    /** The buttons when editing: cancel, save. */
    readonly edit: readonly [string, string];
    readonly unsaved: string;
  };
  readonly source: { save(entry: Entry): Observable<Reply> };
  /** Loads the latest version of the entry. Not needed for lists whose names can't be changed. */
  readonly find?: (entry: Entry) => Promise<Entry>;
  /** The given entry with this name, or a new one. */
  named(name: string, entry?: Entry): Entry;
}

/**
 * The popup to add a name to a list, such as a category, or to change one. It stays open until the name has been saved.
 */
@Component({
  selector: 'app-entry-name',
  imports: [FORM, PopupFrameComponent],
  template: `
    <app-popup-frame [title]="title()" [answers]="answers()">
      <app-field [label]="label()">
        <input type="text" maxlength="255" autocomplete="off" [(ngModel)]="name" />
      </app-field>
    </app-popup-frame>
  `,
})
export class EntryNameComponent {
  readonly #merges = inject(MergeService);
  readonly #toast = inject(ToastService);

  readonly handle = injectModal<{ readonly isUpdate: true }>();
  readonly list = input.required<NamedList>();
  /** Omit this to add an entry. */
  readonly entry = input<Entry>();

  protected readonly name = linkedSignal(() => this.entry()?.name ?? '');
  protected readonly title = computed(() => `${this.entry() ? 'Edit' : 'Add new'} ${this.list().texts.noun}`);
  protected readonly label = computed(() => {
    const [first, ...rest] = this.list().texts.noun;
    return `${first.toUpperCase()}${rest.join('')} name`;
  });
  protected readonly answers = computed<readonly PopupAnswer[]>(() => {
    const [no, yes] = this.entry() ? this.list().texts.edit : ['Cancel', 'Submit'];
    return [
      { text: no, act: () => this.handle.dismiss() },
      { text: yes, act: () => this.#save(), isMain: true },
    ];
  });

  async #save(): Promise<void> {
    const list = this.list();
    const { source, texts, find } = list;
    const entry = this.entry();
    const name = this.name().trim();
    if (!name) {
      this.#toast.danger(`Please enter ${entry ? texts.missing : `${texts.noun} name`}`);
      return;
    }
    const typed = list.named(name, entry);
    const saved = await this.#merges.save({
      opened: entry ?? typed,
      typed,
      read: entry && find && (() => find(entry)),
      send: (named) => source.save(named),
      names: { name: this.label() },
      ok: 'Your changes have been saved',
      refused: texts.unsaved,
      adds: entry ? undefined : texts.noun,
    });
    if (saved) await this.handle.dismiss({ isUpdate: true });
  }
}
