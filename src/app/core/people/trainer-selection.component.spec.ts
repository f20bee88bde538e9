/*
 * Tests the trainer picker through its rendered checkboxes and buttons. The modal is replaced by a
 * fake `dismiss`, whose recorded calls are the results that the picker would return. `open`
 * renders the component and returns helpers that act on the page and wait until it has settled.
 * The first checkbox is "All trainers", so the trainer with id n has the checkbox at index n as
 * long as no search is active.
 */
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { TrainerSelectionComponent } from './trainer-selection.component';
import { TrainerModel } from './trainer.model';

/**
 * `trainers(2)` gives the ids '1' and '2' with the names "Trainer 1" and "Trainer 2". The search
 * test depends on this numbering.
 */
const trainers = (count: number) =>
  Array.from(
    { length: count },
    (_, at) => new TrainerModel({ id: String(at + 1), first_name: `Trainer ${at + 1}` }),
  );

describe('TrainerSelectionComponent', () => {
  const dismiss = vi.fn();

  beforeEach(() => {
    // The mock is shared by the tests, and some of them read its first call, so earlier calls must
    // go.
    dismiss.mockClear();
    // A class, because observers are created with `new`. It never reports an intersection.
    const observe = class {
      observe = vi.fn();
      unobserve = vi.fn();
      disconnect = vi.fn();
    };
    vi.stubGlobal('IntersectionObserver', observe);
    TestBed.configureTestingModule({ providers: [{ provide: IonModalToken, useValue: { dismiss } }] });
  });

  afterEach(() => vi.unstubAllGlobals());

  async function open(inputs: { count: number; selectedIds?: string[]; isManage?: boolean }) {
    const fixture = TestBed.createComponent(TrainerSelectionComponent);
    fixture.componentRef.setInput('trainers', trainers(inputs.count));
    fixture.componentRef.setInput('selectedIds', inputs.selectedIds ?? []);
    fixture.componentRef.setInput('isManage', inputs.isManage ?? false);
    fixture.componentRef.setInput('isShowSelectAll', true);
    await fixture.whenStable();
    const page: HTMLElement = fixture.nativeElement;
    // Queries the page at each call, since a search changes which rows exist.
    const boxes = () => [...page.querySelectorAll<HTMLInputElement>('.row input')];
    const press = async (element: HTMLElement | null | undefined) => {
      element?.click();
      await fixture.whenStable();
    };
    const search = async (text: string) => {
      const field = page.querySelector<HTMLInputElement>('input[type=search]');
      // Setting `value` from code fires no event, so the component hears of the text only through
      // the `input` event sent next.
      if (field) field.value = text;
      field?.dispatchEvent(new Event('input'));
      await fixture.whenStable();
    };
    const ticks = () => boxes().map(({ checked }) => checked);
    const back = () => press(page.querySelector<HTMLElement>('.back'));
    const confirm = () => press(page.querySelector<HTMLElement>('[aria-label="Apply"]'));
    return { page, boxes, press, search, ticks, back, confirm };
  }

  it('selects all trainers by default', async () => {
    const { ticks, back } = await open({ count: 3 });
    expect(ticks()).toEqual([true, true, true, true]);
    await back();
    expect(dismiss).toHaveBeenCalledWith({ dismissed: true, selectedIds: ['1', '2', '3'], isChanges: true });
  });

  it('ticks "All trainers" only while all of them are selected', async () => {
    const { boxes, press, ticks } = await open({ count: 3 });
    // Unticking trainer 2 also unticks "All trainers" at index 0, and ticking it again completes
    // the selection.
    await press(boxes()[2]);
    expect(ticks()).toEqual([false, true, false, true]);
    await press(boxes()[2]);
    expect(ticks()).toEqual([true, true, true, true]);
    await press(boxes()[0]);
    expect(ticks()).toEqual([false, false, false, false]);
  });

  it('applies "All trainers" to the search results', async () => {
    const { boxes, press, search, back } = await open({ count: 20, selectedIds: ['3'] });
    await search('trainer 2');
    // "trainer 2" matches trainers 2 and 20, which makes three checkboxes with "All trainers".
    expect(boxes()).toHaveLength(3);
    await press(boxes()[0]);
    await back();
    // Trainer 3 is hidden by the search but stays selected, and the two matches are added after
    // it.
    expect(dismiss.mock.calls[0][0]).toMatchObject({ selectedIds: ['3', '2', '20'], isChanges: true });
  });

  it('reports whether the selection has changed', async () => {
    const { boxes, press, back } = await open({ count: 3, selectedIds: ['1', '2'] });
    // Adds trainer 3 and removes it again, so the selection equals the initial one and doesn't
    // count as changed.
    await press(boxes()[3]);
    await press(boxes()[3]);
    await back();
    expect(dismiss.mock.calls[0][0]).toMatchObject({ isChanges: false });
  });

  it('cancels a filter with the back arrow, and applies it with the check mark', async () => {
    const { page, press, ticks, back, confirm } = await open({
      count: 2,
      selectedIds: ['1'],
      isManage: true,
    });
    await press(page.querySelector<HTMLElement>('.float button'));
    expect(ticks()).toEqual([false, false, false]);
    // The fake `dismiss` closes nothing, so one test can press both buttons. Only the check mark
    // passes on the cleared selection, as an empty list.
    await back();
    await confirm();
    expect(dismiss.mock.calls).toEqual([
      [{ dismissed: true }],
      [{ dismissed: true, selectedIds: [], isChanges: true }],
    ]);
  });
});
