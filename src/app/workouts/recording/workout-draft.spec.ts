/*
 * Checks that a draft leads back to the right record after a lost response or a save in another
 * window. Several instances share the stored drafts, as separate windows would, and the key in
 * their options tells whether they save to the same record.
 */
import { TestBed } from '@angular/core/testing';
import { AlertService } from '@core/feedback/alert.service';
import { WorkoutDraft } from './workout-draft';

const OPENED = {
  plan: { id: '5', name: 'Full body A', is_qz_workout: 1, assign_id: '7' },
  subjectId: '3',
  recordId: '',
  isAnother: false,
};

const newDraft = () =>
  TestBed.runInInjectionContext(() => new WorkoutDraft<{ kg: number }>('workout', () => '2026-03-10'));

beforeEach(() => {
  localStorage.clear();
  TestBed.configureTestingModule({
    providers: [{ provide: AlertService, useValue: { ask: () => Promise.resolve('yes') } }],
  });
});

it('offers the draft of a repeated workout on the record that was saved, even if it was sent twice', async () => {
  const repeated = newDraft();
  await repeated.resume({ ...OPENED, isAnother: true });
  repeated.keep({ kg: 11 });
  // The plan returns under another assignment, so the draft is found only by its key. The part
  // before "#" must match.
  const plan = { ...OPENED.plan, assign_id: '8', record_key: `${repeated.options().key}#` };
  expect(await newDraft().resume({ ...OPENED, plan, recordId: '9' })).toEqual({ kg: 11 });
});

describe('a workout that is open in two windows', () => {
  it('is saved as one record, or as another one if changed after saving', async () => {
    const open = async () => {
      const draft = newDraft();
      return { draft, entered: await draft.resume(OPENED), keyOf: () => draft.options().key };
    };
    const first = await open();
    first.draft.keep({ kg: 11 });
    const second = await open();
    expect([second.entered, second.keyOf()]).toEqual([{ kg: 11 }, first.keyOf()]);
    second.draft.keep({ kg: 22 });
    first.draft.keep({ kg: 12 });
    expect(first.keyOf()).toBe(second.keyOf());
    // Dropping the draft is also what a successful save does. The first window had kept it and now
    // finds it gone, so its next change gets a new key.
    second.draft.drop();
    first.draft.keep({ kg: 13 });
    expect(first.keyOf()).not.toBe(second.keyOf());
  });
});
