/*
 * Runs the client selection modal against stubbed services and checks it from outside: the rows it
 * shows, the calls it makes and the result it passes to `dismiss`. Each test calls `open` with the
 * modal's inputs, then acts through the helpers that this returns. The mocks are shared and reset
 * before each test, so a test has to set the answers of `ask` and `getAllLike` before the step
 * that needs them.
 */
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { BusinessService } from '../business.service';
import { ClientModel } from '../client.model';
import { ClientService } from '../client.service';
import { NEW_CLIENT_MODAL } from '../new-client-modal';
import { ClientSelectionComponent } from './client-selection.component';

/**
 * The name follows from the id: `client(9)` has the id '9' and the name 'Client 9'. `fields`
 * overrides these defaults.
 */
const client = (id: number, fields: Partial<ClientModel> = {}) =>
  new ClientModel({ id: String(id), full_name: `Client ${id}`, status: 'active', ...fields });
/**
 * Ids start at 1, so `clients(3)` has '1', '2' and '3'.
 */
const clients = (count: number) => Array.from({ length: count }, (_, at) => client(at + 1));

describe('ClientSelectionComponent', () => {
  const dismiss = vi.fn();
  const ask = vi.fn();
  const getAllLike = vi.fn();
  const openModal = vi.fn();

  beforeEach(() => {
    // Must run before `openModal` gets its default answer below, as the reset would remove that
    // too.
    vi.resetAllMocks();
    // A do-nothing observer, which never reports that an element came into view.
    const observe = class {
      observe = vi.fn();
      unobserve = vi.fn();
      disconnect = vi.fn();
    };
    vi.stubGlobal('IntersectionObserver', observe);
    // Adding a client succeeds with the id '9' unless a test says otherwise, so `getAllLike`
    // should then return a client 9.
    openModal.mockResolvedValue({ dismissed: true, isSuccess: true, clientId: '9' });
    const stand = (provide: unknown, useValue: object) => ({ provide, useValue });
    TestBed.configureTestingModule({
      providers: [
        stand(IonModalToken, { dismiss }),
        stand(AlertService, { ask }),
        stand(BusinessService, { trainerAllowed: () => true }),
        stand(ClientService, { getAllLike }),
        stand(ModalService, { openModal }),
        stand(NEW_CLIENT_MODAL, () => Promise.resolve(class {})),
      ],
    });
  });

  // Resetting the mocks doesn't restore stubbed globals, so this has to be done separately.
  afterEach(() => vi.unstubAllGlobals());

  async function open(inputs: Record<string, unknown>) {
    const fixture = TestBed.createComponent(ClientSelectionComponent);
    // The inputs are set before the first wait, so the first rendering already uses them.
    for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
    const page: HTMLElement = fixture.nativeElement;
    // Does nothing if the selector has no match, so tests must check the outcome. The timeout lets
    // promise chains, such as asking and then storing, finish before the view is awaited.
    const press = async (selector: string) => {
      page.querySelector<HTMLElement>(selector)?.click();
      await new Promise((done) => setTimeout(done));
      await fixture.whenStable();
    };
    // Flips the first row whose text includes the name, so a second call unticks it. 'Client 1'
    // would also match 'Client 10' if that row came first.
    const tick = (name: string) => {
      const row = [...page.querySelectorAll('.row')].find((one) => one.textContent.includes(name));
      row?.querySelector('input')?.click();
      return fixture.whenStable();
    };
    // A search without a hit makes the modal reload the clients, so the result needs a timeout and
    // a second wait.
    const search = async (text: string) => {
      const field = page.querySelector<HTMLInputElement>('input[type=search]');
      if (field) field.value = text;
      field?.dispatchEvent(new Event('input'));
      await fixture.whenStable();
      await new Promise((done) => setTimeout(done));
      return fixture.whenStable();
    };
    /** The visible clients that are ticked. */
    const ticked = () =>
      [...page.querySelectorAll('.row')]
        .filter((row) => row.querySelector('input')?.checked)
        .map((row) => row.querySelector('.row-title')?.textContent);
    const save = () => press('[aria-label=Save]');
    return { page, press, tick, search, ticked, save };
  }

  // Client 3 is inactive and unselected, so it has no row: the four rows are "All clients" and
  // clients 1, 2 and 4. It still counts as selected by default, hence '3' in the result.
  // `isChanges` is true because the choice is compared with the empty `selectedIds` input, not
  // with the default.
  it("selects all clients by default, except those that the user can't book", async () => {
    const others = [client(1), client(2, { disabled: true }), client(3, { status: 'inactive' }), client(4)];
    const { page, tick, ticked, save } = await open({ clients: others, isShowSelectAll: true });
    expect(page.querySelectorAll('.row')).toHaveLength(4);
    expect(ticked()).toEqual(['All clients', 'Client 1', 'Client 4']);
    await tick('Client 4');
    expect(ticked()).toEqual(['Client 1']);
    await tick('All clients');
    await save();
    expect(dismiss).toHaveBeenCalledWith({ dismissed: true, selectedIds: ['1', '3', '4'], isChanges: true });
  });

  // With a tick, going back works like saving, and without a `store` the modal closes at once.
  // Without one, the result has no `selectedIds`, so the caller has nothing to apply.
  it.each([
    ['keeps the changes', ['Client 2'], { selectedIds: ['1', '2'], isChanges: true }],
    ['changes nothing if no client was ticked', [], {}],
  ])('%s when going back', async (_, names, result) => {
    const { press, tick } = await open({ clients: clients(3), selectedIds: ['1'] });
    for (const name of names) await tick(name);
    await press('[aria-label=Back]');
    expect(dismiss.mock.calls).toEqual([[{ dismissed: true, ...result }]]);
  });

  it('lists inactive clients only if they are already selected', async () => {
    const inactive = [client(1, { status: 'inactive' }), client(2, { status: 'inactive' }), client(3)];
    const { page, tick, ticked, save } = await open({ clients: inactive, selectedIds: ['2'] });
    // The two rows are client 2, inactive but selected, and client 3, which is active.
    expect([page.querySelectorAll('.row').length, ticked()]).toEqual([2, ['Client 2']]);
    await tick('Client 2');
    await save();
    expect(dismiss).toHaveBeenCalledWith({ dismissed: true, selectedIds: [], isChanges: true });
  });

  it('shows selected clients first, and applies "All clients" to all search results', async () => {
    const { tick, search, ticked, save } = await open({
      clients: clients(120),
      selectedIds: ['98'],
      isShowSelectAll: true,
    });
    expect(ticked()).toEqual(['Client 98']);
    await search('client 1');
    await tick('All clients');
    await save();
    // These are '1', '10' to '19' and '100' to '120', 32 ids in all. The modal sorts ids as
    // numbers, so '98' comes after the first 11 and before '100'.
    const found = clients(120).flatMap(({ id }) => (id.startsWith('1') ? [id] : []));
    expect(dismiss.mock.calls[0][0]).toMatchObject({
      selectedIds: [...found.slice(0, 11), '98', ...found.slice(11)],
    });
  });

  // Each case turns ['1', '2'] into ['1', '3']. `stored` is what `store` resolves to; the extra
  // '8' shows that the modal returns the stored selection instead of its own. It isn't used for
  // 'no' and 'closed', where nothing is stored.
  it.each<[string, answer: string, stored: string[] | null, closes: object[]]>([
    ['saves changes', 'yes', ['1', '3', '8'], [{ selectedIds: ['1', '3', '8'], isChanges: true }]],
    ["stays open if they can't be saved", 'yes', null, []],
    ['discards changes', 'no', [], [{ selectedIds: ['1', '2'], isChanges: false }]],
    ['keeps editing', 'closed', [], []],
  ])('%s after "%s"', async (_, answer, stored, closes) => {
    ask.mockResolvedValue(answer);
    const store = vi.fn().mockResolvedValue(stored);
    const { tick, save } = await open({ clients: clients(3), selectedIds: ['1', '2'], store });
    await tick('Client 2');
    await tick('Client 3');
    await save();
    expect(store.mock.calls).toEqual(answer === 'yes' ? [[['1', '3']]] : []);
    expect(dismiss.mock.calls).toEqual(closes.map((choice) => [{ dismissed: true, ...choice }]));
  });

  // The first save sends an empty selection and fails. Ticking client 1 again restores the first
  // selection, yet it is stored once more. As nothing differs from the start by then, the user
  // isn't asked a second time.
  it('saves the first selection again after a failed save, which may have removed clients', async () => {
    ask.mockResolvedValue('yes');
    const store = vi.fn().mockResolvedValueOnce(null).mockResolvedValue(['1']);
    const { tick, save } = await open({ clients: clients(2), selectedIds: ['1'], store });
    await tick('Client 1');
    await save();
    await tick('Client 1');
    await save();
    expect(store.mock.calls).toEqual([[[]], [['1']]]);
    expect(ask).toHaveBeenCalledOnce();
  });

  it('selects a new client, and keeps the other selections', async () => {
    const others = [client(1), client(2), client(3, { disabled: true })];
    // Client 3 comes back without `disabled`, so the one `.row.off` below shows that the modal
    // keeps it locked after reloading.
    getAllLike.mockResolvedValue([client(9), client(1), client(2), client(3)]);
    const { page, press, tick, ticked, save } = await open({ clients: others, selectedIds: ['1', '3'] });
    await tick('Client 1');
    await tick('Client 2');
    await press('app-add-button button, app-add-button');
    expect(ticked()).toEqual(['Client 9', 'Client 2', 'Client 3']);
    expect(page.querySelectorAll('.row.off')).toHaveLength(1);
    await save();
    // After a reload the result also carries the new list, of which only the length is checked.
    const { clients: taken, ...choice } = dismiss.mock.calls[0][0];
    expect(choice).toEqual({ dismissed: true, selectedIds: ['2', '3', '9'], isChanges: true });
    expect(taken).toHaveLength(4);
  });

  it('reloads the clients before it says that none were found', async () => {
    getAllLike.mockRejectedValueOnce(new Error('No line'));
    const { page, press, search, tick, ticked, save } = await open({
      clients: clients(2),
      selectedIds: ['1'],
    });
    await search('client 9');
    expect(page.textContent).toContain('Unable to load this list.');
    await search('client 1');
    expect(ticked()).toEqual(['Client 1']);
    getAllLike.mockResolvedValueOnce([client(9), client(1), client(2)]);
    await search('client 9');
    await tick('Client 9');
    await search('client 8');
    expect(page.textContent).toContain('No client found');
    // The failed reload was tried again by the next search without a hit. After the successful
    // one, 'client 8' finds nothing either, yet the count stays at 2.
    expect(getAllLike).toHaveBeenCalledTimes(2);
    // The response was lost, so the new client may or may not have been saved.
    openModal.mockResolvedValueOnce(undefined);
    // No id comes back from the new client modal, so nothing is ticked automatically. The reload
    // brings client 8 into the list, and the test ticks it itself.
    getAllLike.mockResolvedValueOnce([client(8), client(9), client(1), client(2)]);
    await press('app-empty-state button');
    await tick('Client 8');
    await save();
    expect(dismiss.mock.calls[0][0]).toMatchObject({ selectedIds: ['1', '8', '9'], isChanges: true });
  });

  it('continues the search after "Try again"', async () => {
    getAllLike.mockRejectedValueOnce(new Error('No line')).mockResolvedValueOnce([client(9), client(1)]);
    const { page, press, search } = await open({ clients: clients(1) });
    await search('client 9');
    await press('.failed button');
    // Client 1 is loaded too, so its absence shows that the search text is still applied after the
    // retry.
    expect([...page.querySelectorAll('.row-title')].map((title) => title.textContent)).toEqual(['Client 9']);
  });

  // Both tick boxes are disabled, and going back reports only `dismissed`, without a selection.
  it('shows a selection as read-only', async () => {
    const { page, press } = await open({ clients: clients(2), selectedIds: ['1'], isDisabledEdition: true });
    expect(page.querySelectorAll('input:disabled')).toHaveLength(2);
    expect(page.querySelector('[aria-label=Save], app-add-button')).toBeNull();
    await press('.back');
    expect(dismiss).toHaveBeenCalledWith({ dismissed: true });
  });
});
