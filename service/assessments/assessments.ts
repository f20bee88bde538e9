/*
 * Answers requests about assessments: lists, the form, saving, custom fields and the body mass
 * index. An assessment is stored in the units that it was saved with, marked by `is_imperial`, and
 * converted to the current units of the business when it is read. Changing the units of the
 * business therefore rewrites no records. Trainers and clients get the same stored data in
 * different shapes, through `rowWriter` and `ownRowWriter`.
 */
import { addDays } from 'date-fns';
import { bodyMassIndex, girthTotal, TOTAL_FIELD } from '../../src/app/assessments/measures.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { requestedClient } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf, isDay } from '../core/dates.ts';
import { latestFirst, ofClient, recordFor, writesTo } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, flag, idOf, omit } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { assessments, FOLDS, GIRTHS, measure, customFields, UNITS } from './assessment-record.ts';
import type { Assessment } from './assessment-record.ts';
import { inUnits, inUnitsOf, isImperial, unitsOf } from './units.ts';

const needs = TrainerConstants.CLIENTS_PERMISSION;

export const assessmentCodes: Area = {
  codes: {
    assessments: {
      needs,
      // Renames the client's id to `client_id`, where `ofClient` looks for it. It comes last, so
      // it replaces any `client_id` sent as well.
      get: ({ assessment_client_id: client_id, ...request }, context) =>
        ofClient(assessments, rowWriter, { isPaged: true })({ ...request, client_id }, context),
    },
    get_one_assessment: {
      needs,
      get: (request, context) => {
        const id = idOf(request['assessment_id']);
        // Without an id, `formOf` gets no assessment and returns an empty form.
        return formOf(context, id ? inUnitsOf(context, recordFor(context, assessments, id)) : undefined);
      },
    },
    client_previous_assessments: {
      needs,
      get: (request, context) => {
        const { id } = requestedClient(context, request);
        // The order matters: `find` below takes the first match, which is the latest only in a
        // list sorted this way.
        const all = latestFirst(assessments(context).where(({ client_id }) => client_id === id));
        // Skip assessments that only have a note.
        const latest = all.find(hasMeasures);
        return latest ? flat(inUnitsOf(context, latest)) : {};
      },
    },
    assessment: {
      needs,
      ...writesTo(assessments, {
        // `before` is the stored assessment, or undefined for a new one. A new one needs a valid
        // date, while a change keeps its date unless another is sent. Custom values that are sent
        // replace the whole stored set, so those left out are gone.
        values: (request, context, before) => {
          // The units may have changed since the form was opened, so use those that it was sent with.
          const is_imperial = 'mea_imperial' in request ? flag(request['mea_imperial']) : isImperial(context);
          // The stored values are converted to the units of the request before the sent fields go
          // over them, so that one record never mixes units. If 155 lb is sent for an assessment
          // in metric, its height is first converted to imperial, and `is_imperial` then holds for
          // both. `client_id` comes last so that it wins over a sent one.
          return {
            ...(before && {
              ...omit(inUnits(before, is_imperial), 'id'),
              ...assessments.read(request, context, false),
            }),
            is_imperial,
            ...('date' in request || !before ? { date: dayIn(request, context) } : {}),
            ...('customs' in request && { customs: customsIn(request, context) }),
            // An assessment can't be moved to another client.
            ...(before && { client_id: before.client_id }),
          };
        },
      }),
    },
    assessment_custom: {
      needs,
      ...writesTo(customFields, {
        // The app learns the id of a field only when it has just been added.
        saved: ({ id }, isNew) => ({ success: true, ...(isNew && { new_id: id }) }),
      }),
    },
    get_assessment_measurements: { needs, get: () => UNITS },
    client_assessment_data: {
      who: 'client',
      hiddenBy: 'hide_assessments',
      get: ofClient(assessments, ownRowWriter, { isPaged: true }),
    },
    calculate_bmi: {
      who: 'both',
      needs,
      get: (request, context) => {
        const [weight, height] = [measure(request['weight']), measure(request['height'])];
        // A missing or zero weight or height skips the calculation and gives 0, which the check
        // below refuses.
        const index = weight && height ? bodyMassIndex(weight, height, isImperial(context) === 1) : 0;
        // For example, a height in metres instead of centimetres.
        if (index <= 0 || index > 100) throw refuse('Please check the weight and height.');
        return index;
      },
    },
  },
};

/** Accepts tomorrow too, as it may already be tomorrow where the phone is. */
function dayIn({ date }: Fields, { now }: Context): string {
  // Dates as year, month and day sort correctly as text. On 10 March the 11th is accepted and the
  // 12th refused. A missing or malformed date gets the same message.
  if (!isDay(date) || date > dayOf(addDays(now, 1))) throw refuse('Unable to select date in the future');
  return date;
}

function customsIn({ customs }: Fields, context: Context): Readonly<Record<string, number>> {
  const sent = fieldsOf(customs);
  // Starts from the custom fields of the business, so ids that it doesn't have are dropped. Fields
  // that were not sent are left out, not stored as 0.
  return Object.fromEntries(
    customFields(context)
      .all()
      .filter(({ id }) => Object.hasOwn(sent, id))
      .map(({ id }) => [id, measure(fieldsOf(sent[id])['value'])]),
  );
}

/**
 * The outer function runs with the context and looks up the unit's name, which the function it
 * returns then uses for each row.
 */
const rowWriter = (context: Context) => {
  const { mea_weight } = unitsOf(context);
  return (assessment: Stored<Assessment>) => {
    const { id, date, weight, fat } = inUnitsOf(context, assessment);
    // 0 means not measured, so it shows as empty text: 80.5 becomes `80.5 kg`, but 0 does not
    // become `0 kg`.
    return { id, date, weight: weight ? `${weight} ${mea_weight}` : '', fat: fat ? String(fat) : '' };
  };
};

const girthsOf = (assessment: Assessment | undefined) => {
  // Lists every girth in the fixed order, with 0 for missing ones, so rows of different
  // assessments line up. The total is added up here, so callers must convert the assessment first
  // to get it in the right units.
  const girths = GIRTHS.map((field) => ({ field, value: assessment?.girth[field] ?? 0 }));
  return [...girths, { field: TOTAL_FIELD, value: girthTotal(girths) }];
};
/**
 * Has no total, unlike the girths, as the total and average of the folds are fields of the
 * assessment itself.
 */
const foldsOf = (assessment: Assessment | undefined) =>
  FOLDS.map((field) => ({ field, value: assessment?.folds[field] ?? 0 }));

/**
 * Stands in for the assessment in a new form. Girths, folds and custom values are not needed here,
 * because `formOf` builds them even without an assessment.
 */
const EMPTY = {
  weight: 0,
  height: 0,
  height_f: 0,
  height_i: 0,
  bmi: 0,
  fat: 0,
  fat_method: '',
  bp: 0,
  bp_denominator: 0,
  whr: 0,
  notes: '',
  folds_skin_total: 0,
  folds_skin_average: 0,
};

/** The form's data. Omit the assessment for a new one. */
const formOf = (context: Context, assessment?: Stored<Assessment>) => ({
  ...(assessment ?? EMPTY),
  ...unitsOf(context),
  girth: girthsOf(assessment),
  folds: foldsOf(assessment),
  customs: Object.fromEntries(
    customFields(context)
      .all()
      .map(({ id, name, measurement }) => [id, { name, measurement, value: assessment?.customs[id] ?? 0 }]),
  ),
});

/**
 * 0 is falsy, so a single value other than 0 is enough, whether it is a field of its own or inside
 * girths, folds or custom values.
 */
const hasMeasures = ({ weight, height, height_f, bmi, fat, bp, girth, folds, customs }: Assessment) =>
  [weight, height, height_f, bmi, fat, bp, ...[girth, folds, customs].flatMap(Object.values)].some(Boolean);

/**
 * Moves girths and folds up to the top level, so `girth.waist` becomes `waist`. Custom values stay
 * in an object of their own, keyed by field id, and only include the stored ones.
 */
const flat = (assessment: Stored<Assessment>) => ({
  ...omit(assessment, 'girth', 'folds', 'customs'),
  ...Object.fromEntries(
    [...girthsOf(assessment), ...foldsOf(assessment)].map(({ field, value }) => [field, value]),
  ),
  custom_fields: Object.fromEntries(Object.entries(assessment.customs).map(([id, value]) => [id, { value }])),
});

/** The client's view of an assessment, with the measurements as tables that each have a single row. */
function ownRowWriter(context: Context) {
  // Units and custom fields are looked up here, outside the function for each row, so a page of
  // assessments needs them only once.
  const units = unitsOf(context);
  const fields = customFields(context).all();
  return (stored: Stored<Assessment>) => {
    const assessment = inUnitsOf(context, stored);
    // These four are taken out because the result gives them other names or, for `id`, also uses
    // it as the key of each table's row.
    const { id, date, fat, notes, ...values } = omit(assessment, 'girth', 'folds', 'customs');
    // Column names and values come from the same list, so they can't get out of step. Fields
    // `waist` and `hip` with 81.5 and 97 give the row `[81.5, 97]` under the assessment's id.
    const table = (columns: readonly { readonly field: string; readonly value: number }[]) => ({
      fields: columns.map(({ field }) => field),
      values: { [id]: columns.map(({ value }) => value) },
    });
    return {
      ...values,
      ...units,
      id,
      assessment_date: `${date} 00:00:00`,
      body_fat: fat,
      note: notes,
      girth_circumference: table(girthsOf(assessment)),
      skin_folds: table([
        ...foldsOf(assessment),
        { field: 'total', value: assessment.folds_skin_total },
        { field: 'average', value: assessment.folds_skin_average },
      ]),
      custom_fields: table(
        fields.map(({ id: field, name, measurement }) => ({
          field: measurement ? `${name} (${measurement})` : name,
          value: assessment.customs[field] ?? 0,
        })),
      ),
    };
  };
}
