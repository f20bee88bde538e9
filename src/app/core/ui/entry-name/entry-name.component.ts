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

/** A list of the business whose entries are known by their names, such as one of categories. */
interface NamedList {
  readonly texts: {
    /** "location" */
    readonly noun: string;
    /** What is missing from an entry without a name. */
    readonly missing: string;
    /** The buttons: no, yes. */
    readonly edit: readonly [string, string];
    readonly unsaved: string;
  };
  readonly source: { save(entry: Entry): Observable<Reply> };
  /** The entry as it is by now; not for a list to which names are only added. */
  readonly find?: (entry: Entry) => Promise<Entry>;
  /** The entry by that name, or a new one. */
  named(name: string, entry?: Entry): Entry;
}

/** Adds an entry to a list of the business, or gives it another name. It stays open until that is stored. */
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
  /** None to add one. */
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
