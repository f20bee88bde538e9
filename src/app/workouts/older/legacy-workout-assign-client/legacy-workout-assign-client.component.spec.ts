/*
 * Drives the assign form through its rendered page, with the modal, client and workout services
 * replaced by stubs. `MergeService` isn't stubbed, so a click on save passes through the real
 * merge before it reaches the `assign` and `setEmailMass` spies. The cases then check the
 * arguments of the last call to each spy.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { of } from 'rxjs';
import { ModalService } from '@core/feedback/modal.service';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { WorkoutModel } from '../../workout.model';
import { WorkoutService } from '../../workout.service';
import { LegacyWorkoutAssignClientModal } from './legacy-workout-assign-client.component';

/**
 * The form unwraps replies with `rowsOf` and `payloadOf`, so the payload has to sit inside
 * `result`.
 */
const reply = (payload: unknown) => of({ message: 'told', result: { told: payload } });

/** Opens the form, selects `chosen`, switches the email on and saves. `before` and `latest` are the plan's clients. */
async function save(
  before: readonly string[],
  latest: readonly string[],
  chosen: readonly string[],
  email = 'Hello',
) {
  // The first call of `getClientsAssigned`, made when the form loads, answers with `before`; later
  // calls, such as the merge's fresh read, answer with `latest`.
  const holders = (ids: readonly string[]) =>
    reply(ids.map((client_id) => ({ client_id, client_name: 'Ada' })));
  const assign = vi.fn<WorkoutService['assign']>(() => reply({ success: true }));
  const setEmailMass = vi.fn<WorkoutService['setEmailMass']>(() => reply({ success: true }));
  const provider = (provide: unknown, useValue: object) => ({ provide, useValue });
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provider(IonModalToken, { dismiss: vi.fn() }),
      provider(ModalService, {
        // Without `clients` in the result, the form keeps the client list it has loaded.
        openModal: () => Promise.resolve({ selectedIds: chosen, isChanges: true }),
      }),
      provider(ClientService, {
        getAll: () => Promise.resolve(['1', '2'].map((id) => new ClientModel({ id }))),
      }),
      provider(WorkoutService, {
        getClientsAssigned: vi.fn(() => holders(latest)).mockReturnValueOnce(holders(before)),
        getWorkoutClientsAssignedEmail: () => reply(email),
        assign,
        setEmailMass,
      }),
    ],
  });
  const fixture = TestBed.createComponent(LegacyWorkoutAssignClientModal);
  fixture.componentRef.setInput('workout', new WorkoutModel({ id: '9', name: 'Push' }));
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;
  // The order matters: the email switch is the first switch on the page, and saving comes last.
  // Each click may render new parts, hence the wait after it.
  for (const selector of ['app-link-field button', 'app-switch-field input', 'app-save-footer button']) {
    page.querySelector<HTMLElement>(selector)?.click();
    await fixture.whenStable();
  }
  return { page, assign, setEmailMass };
}

describe('LegacyWorkoutAssignClientModal', () => {
  // Columns: name, `before`, `latest`, `chosen`, ids sent to `assign`, ids emailed; `undefined`
  // means no call. In the last row, others removed 4 and added 3 while the user added 2, so 1, 2
  // and 3 are sent and only 2 is emailed.
  it.each([
    ['requires a client for a plan that has none', [], [], [], undefined, undefined],
    ['emails new clients', ['1'], ['1'], ['1', '2'], ['1', '2'], ['2']],
    ["doesn't email if there are no new clients", ['1'], ['1'], ['1'], ['1'], undefined],
    [
      'keeps changes made by others in the meantime',
      ['1', '4'],
      ['1', '3'],
      ['1', '4', '2'],
      ['1', '2', '3'],
      ['2'],
    ],
  ])('%s', async (_, before, latest, chosen, assigned, mailed) => {
    const { assign, setEmailMass } = await save(before, latest, chosen);
    // The key '9' is the plan's id, and its list is empty because no weekday was picked.
    expect(assign.mock.lastCall?.[2]).toEqual(
      assigned && { client_ids: assigned, assigned_days: { '9': [] } },
    );
    expect(setEmailMass.mock.lastCall?.[0].clients).toEqual(mailed);
  });

  it("shows the email's text if it is missing", async () => {
    const { page, assign } = await save([], [], ['1'], '');
    // Nothing here clicks the preview switch: the failed check turns it on, which renders the
    // editor with its error.
    expect(page.querySelector('app-rich-text.wrong')).not.toBeNull();
    expect(assign).not.toHaveBeenCalled();
  });
});
