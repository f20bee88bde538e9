import { Directive, computed, inject, input, signal } from '@angular/core';
import type { ShownList } from '@core/data/shown-list';
import { ClientModel } from '@core/people/client.model';
import { StateService } from '@core/state/state.service';
import { ListFrameComponent } from '@core/ui/list-frame/list-frame.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import type { Holdings } from './purchases';

export const HOLDING_LIST = [ListFrameComponent, SegmentComponent];

/** One section of a loaded list, with its own empty state. */
export const partOf = (list: ShownList, rows: () => readonly unknown[]): ShownList => ({
  ...list,
  isEmpty: computed(() => !rows().length),
});

/** Base of the lists of a client's current and former packages or memberships. */
@Directive()
export abstract class HoldingList<T> {
  readonly #user = inject(StateService).globalState.user;

  readonly items = input.required<Holdings<T>>();
  /** The list that loads all purchases. */
  readonly list = input.required<ShownList>();

  protected readonly tabs = [
    { key: 'active', title: 'Active' },
    { key: 'history', title: 'History' },
  ] as const;
  protected readonly tab = signal<'active' | 'history' | null>('active');
  protected readonly isActive = computed(() => this.tab() === 'active');
  protected readonly rows = computed(() => this.items()[this.isActive() ? 'active' : 'history']);
  protected readonly part = computed(() => partOf(this.list(), this.rows));
  protected readonly client = computed(() => new ClientModel({ ...this.#user() }));
}
