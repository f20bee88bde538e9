/*
 * Checks how assessments are read, changed, merged and saved. Most tests build models from the
 * shared `NEW` record, run them through the functions that return a changed copy, and compare the
 * values. They pin down two rules above all: a value that wasn't measured is null in the model but
 * 0 in a request, and totals follow the values they are made of. The last block covers
 * `toAssessment`, which builds a model from a row of the client's history.
 */
import {
  AssessmentModel,
  draftOf,
  toSave,
  withDraft,
  withFold,
  withGirth,
  withPrevious,
} from './assessment.model';
import { toAssessment } from './client-history';

const NEW = {
  weight: 0,
  fat: 0,
  notes: '',
  girth: ['waist', 'hip', 'chest', 'total'].map((field) => ({ field, value: 0 })),
  folds: ['folds_tricep', 'folds_midaxillary', 'folds_chest'].map((field) => ({ field, value: 0 })),
  customs: { '7': { name: 'Plank', measurement: 's', value: 0 } },
};

const valuesOf = (entries: readonly { readonly value?: unknown }[]) => entries.map(({ value }) => value);

/**
 * Enters girths one after the other, as a user would. Each step looks up its entry in the latest
 * copy, and a name without an entry changes nothing.
 */
function measure(assessment: AssessmentModel, girths: Readonly<Record<string, number | null>>) {
  return Object.entries(girths).reduce((changed, [name, value]) => {
    const entry = changed.girth.find(({ field }) => field === name);
    return entry ? withGirth(changed, entry, value) : changed;
  }, assessment);
}

describe('AssessmentModel', () => {
  it('shows values that were not measured as empty, and saves them as 0', () => {
    const assessment = new AssessmentModel({ ...NEW, clientAge: 30, clientGender: 'Male' });
    expect([assessment.weight, ...valuesOf(assessment.girth)]).toEqual([null, null, null, null, null]);
    expect(assessment.folds.map(({ name }) => name)).toEqual(['Tricep', 'Midaxillary', 'Chest']);
    // The trip through JSON leaves what is really sent: `clientAge` is undefined in the request
    // and drops out. The labels of girths and folds aren't sent either.
    expect(JSON.parse(JSON.stringify(toSave(assessment)))).toEqual({ ...NEW, clientGender: 'Male' });
  });

  it('keeps the totals of girths and folds up to date', () => {
    const girths = measure(new AssessmentModel(NEW), { waist: 80, hip: 100 });
    // 80 / 100 = 0.8 and 80 + 100 = 180; the empty chest adds nothing.
    expect([girths.whr, girths.girth.at(-1)?.value]).toEqual([0.8, 180]);
    // Without a hip there is nothing to divide by, so the old ratio must not stay.
    expect(measure(girths, { hip: null }).whr).toBeNull();
    // `toBe` compares exactly, so the sum must not carry a floating-point remainder.
    expect(measure(new AssessmentModel(NEW), { waist: 10.1, hip: 20.2 }).girth.at(-1)?.value).toBe(30.3);

    // Both entries are from before the first change, as if typed faster than the page updates.
    const drawn = new AssessmentModel(NEW);
    // `withFold` finds the entry by its field in the current copy. If it used the outdated entries
    // instead, the second change could lose the 10 of the first.
    const folds = [10, 12].reduce(
      (assessment, value, at) => withFold(assessment, drawn.folds[at], value),
      drawn,
    );
    // 10 + 12 = 22, and 22 / 3 = 7.33: the average is over all three folds, though one is empty.
    expect([folds.folds_skin_total, folds.folds_skin_average]).toEqual([22, 7.33]);
  });

  it('copies only the values measured last time, and adds them to those entered before', () => {
    const before = new AssessmentModel({
      ...NEW,
      date: '2026-03-10',
      notes: 'Today',
      client_id: '5',
      bp: 120,
      folds: NEW.folds.with(2, { field: 'folds_chest', value: 10 }),
    });
    // The zeros for `bp` and `hip` mean not measured, so 120 and 100 stay. The last total of 81.5
    // was for the waist alone and no longer fits.
    const after = withPrevious(measure(before, { hip: 100 }), {
      id: '9',
      client_id: '6',
      date: '2025-05-01',
      notes: '3 weeks off',
      weight: '70.5 kg',
      bp: 0,
      waist: '81.5',
      hip: 0,
      total: 81.5,
      folds_tricep: 12,
      folds_skin_total: 12,
      custom_fields: { '7': { value: 90 } },
    });
    expect([after.id, after.client_id, after.date, after.notes, after.weight, after.bp]).toEqual([
      ...[undefined, '5', '2026-03-10', 'Today', 70.5, 120],
    ]);
    // The totals are worked out anew from both assessments: 81.5 + 100 = 181.5 for the girths,
    // 81.5 / 100 = 0.815 for the ratio, and 12 + 10 = 22 for the folds.
    expect([valuesOf(after.girth), after.whr, after.folds_skin_total, valuesOf(after.customs)]).toEqual([
      ...[[81.5, 100, null, 181.5], 0.815, 22, [90]],
    ]);
  });
});

it('restores a draft with its cleared fields, and adds new custom fields', () => {
  const field = (value: number | null) => ({ name: 'Plank', measurement: 's', value });
  const stored = new AssessmentModel({ ...NEW, weight: 80, customs: { '7': field(90), '8': field(60) } });
  // Field 7 was cleared in the draft and stays empty, while field 8, which the draft doesn't know,
  // keeps its stored 60.
  const draft = new AssessmentModel({ ...NEW, weight: null, customs: { '7': field(null) } });
  const after = withDraft(stored, draft);
  expect([after.weight, ...valuesOf(after.customs)]).toEqual([null, null, 60]);
});

it("keeps a client's gender and age if corrected after the draft", () => {
  const person = (clientGender: string, clientAge: number) =>
    new AssessmentModel({ ...NEW, clientGender, clientAge });
  // The draft is begun with an unknown gender and restored after the client's record says Female,
  // 31.
  const genderAfter = (entered: AssessmentModel) => {
    const draft = new AssessmentModel(draftOf(entered, person('Not known', 0)));
    const { clientGender, clientAge } = withDraft(person('Female', 31), draft);
    return [clientGender, clientAge];
  };
  // An untouched gender isn't part of the draft, so the corrected one shows. One that was entered
  // wins, but the age comes from the record in both cases.
  expect(genderAfter(person('Not known', 0))).toEqual(['Female', 31]);
  expect(genderAfter(person('Male', 0))).toEqual(['Male', 31]);
});

describe('toAssessment', () => {
  it('reads the values of its own row, and handles missing ones', () => {
    // The measures hold values for several rows by id, and only those under "4" belong to this
    // one.
    const row = {
      id: '4',
      assessment_date: '2026-03-09 10:00:00',
      body_fat: 0,
      note: 'Fine',
      weight: 70.4,
      girth_circumference: { fields: ['waist', 'hip'], values: { '4': [81, 97], '5': [1, 2] } },
      skin_folds: { fields: ['folds_tricep', 'total', 'average'], values: { '4': [12, 12, 12] } },
      custom_fields: { fields: ['Plank'], values: {} },
    };
    const assessment = toAssessment(row);
    expect(assessment).toMatchObject({ date: '2026-03-09', fat: null, notes: 'Fine', folds_skin_total: 12 });
    // The fold columns `total` and `average` don't become folds of their own, and a custom field
    // without a value for this row is null.
    expect(valuesOf([...assessment.girth, ...assessment.folds, ...assessment.customs])).toEqual([
      ...[81, 97, 12, null],
    ]);
  });
});
