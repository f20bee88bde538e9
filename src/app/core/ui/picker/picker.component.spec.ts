/*
 * Drives the picker through its rendered rows and checks what it emits on `done`. Each test calls
 * `open`, which creates the component and returns helpers to tap a row by its text and to leave.
 * `done` collects the emissions in order, so a test sees their number as well as their content.
 */
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { type Picked, PickerComponent } from './picker.component';

const ITEMS = [
  { id: '1', name: 'Squat' },
  { id: '2', name: 'Lunge' },
  { id: '3', name: 'Plank' },
];

describe('PickerComponent', () => {
  beforeEach(() => {
    // A tap in single mode emits after a `setTimeout`, which the tests run by hand. Other timers
    // stay real.
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    // The observer does nothing, so no test depends on layout or scrolling.
    vi.stubGlobal(
      'IntersectionObserver',
      class {
        observe = vi.fn();
        unobserve = vi.fn();
        disconnect = vi.fn();
      },
    );
    TestBed.configureTestingModule({
      providers: [{ provide: IonModalToken, useValue: { dismiss: vi.fn() } }],
    });
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  async function open(inputs: Record<string, unknown>) {
    const fixture = TestBed.createComponent(PickerComponent);
    // The test's own inputs come last and replace these defaults. The required ones have to be set
    // before the first `detectChanges`.
    const all = { one: 'exercise', many: 'exercises', items: ITEMS, ...inputs };
    for (const [name, value] of Object.entries(all)) fixture.componentRef.setInput(name, value);
    const done: Picked[] = [];
    fixture.componentInstance.done.subscribe((picked) => done.push(picked));
    fixture.detectChanges();
    const page: HTMLElement = fixture.nativeElement;
    const tap = (name: string) => {
      const row = [...page.querySelectorAll<HTMLElement>('.row')].find((element) =>
        element.textContent?.includes(name),
      );
      // With several items, the row holds a checkbox whose `change` event the template listens to;
      // with `isSingle`, the row itself is the button.
      (row?.querySelector('input') ?? row)?.click();
      fixture.detectChanges();
    };
    return { page, tap, done, leave: () => fixture.componentInstance.leave() };
  }

  it('selects a single item, and ignores further taps', async () => {
    const { page, tap, done } = await open({ isSingle: true, selectedIds: ['3'] });
    tap('Lunge');
    tap('Squat');
    expect(page.querySelector('.row.active')?.textContent).toContain('Lunge');
    vi.runAllTimers();
    // One entry shows that the second tap neither changed the choice nor started a second timer.
    expect(done).toEqual([{ selectedIds: ['2'], isChanges: true }]);
  });

  it('closes after a tap on the selected item', async () => {
    const { tap, done } = await open({ isSingle: true, selectedIds: ['3'] });
    tap('Plank');
    vi.runAllTimers();
    expect(done).toEqual([{ selectedIds: ['3'], isChanges: false }]);
  });

  // Leaving emits but doesn't destroy the component here, so one picker can be left twice.
  it('selects nothing at first, or everything if it offers "All"', async () => {
    const some = await open({});
    some.leave();
    some.tap('Squat');
    some.leave();
    expect(some.done).toEqual([
      { selectedIds: [], isChanges: false },
      { selectedIds: ['1'], isChanges: true },
    ]);
    const all = await open({ hasAll: true });
    all.leave();
    expect(all.done[0]?.selectedIds).toEqual(['1', '2', '3']);
  });

  it('selects only one of many items after "All" was unticked', async () => {
    // All 20 start as chosen, so the tap on "All items" unticks them. "Item 7" matches one row,
    // because "Item 17" doesn't contain that text.
    const items = Array.from({ length: 20 }, (_, at) => ({ id: `${at}`, name: `Item ${at}` }));
    const { tap, done, leave } = await open({ items, many: 'items', hasAll: true });
    tap('All items');
    tap('Item 7');
    leave();
    expect(done[0]?.selectedIds).toEqual(['7']);
  });
});
