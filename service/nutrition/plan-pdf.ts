/*
 * Builds the PDF of a nutrition plan: letterhead, title and note, a table of foods for each meal
 * that has any, and a closing table for the day. `planPdf` passes what `planDocument` describes on
 * to `documentFile`, and the context decides whether it is the client's version. The plan only
 * stores amounts and units, so the figures are worked out from the food records each time.
 */
import { figureText, foodTitle } from '../../src/app/nutrition/foods/nutrients.ts';
import type { Context } from '../core/context.ts';
import type { FileToSend } from '../core/files.ts';
import type { PdfDocument, PdfPart } from '../core/pdf-parts.ts';
import { documentFile } from '../core/pdf.ts';
import type { Stored } from '../core/store.ts';
import { pdfLetterhead } from '../workouts/plan-pdf.ts';
import { requestedFood, nutrientsFor } from './food-record.ts';
import { TARGETS, totalsOf } from './plan-record.ts';
import type { NutritionPlan, PlanContent } from './plan-record.ts';

/**
 * The figure columns are matched by position to `figuresOf`, which follows the order of `TARGETS`.
 * Changing one order without the other would put figures under the wrong title.
 */
const columns = (first: string) => [
  { title: first, share: 4 },
  ...['kcal', 'Protein (g)', 'Carbs (g)', 'Fat (g)'].map((title) => ({ title, isNumber: true })),
];

const figuresOf = (of: PlanContent['target']) => TARGETS.map((name) => figureText(of[name]));

export const planPdf = (context: Context, plan: Stored<NutritionPlan>): Promise<FileToSend> =>
  documentFile(planDocument(context, plan, context.isClient));

/** Lists the meals with their foods, then the total for the day. */
export function planDocument(
  context: Context,
  plan: Stored<NutritionPlan>,
  isForClient: boolean,
): PdfDocument {
  const parts: PdfPart[] = [
    pdfLetterhead(context),
    { title: plan.name },
    ...(plan.note ? [{ text: plan.note }] : []),
  ];
  for (const { name, note, items } of plan.meals) {
    parts.push({ heading: name });
    if (note) parts.push({ text: note });
    const rows = items.map((item) => {
      const food = requestedFood(context, item.food_id);
      const unit = food.units.find(({ id }) => id === item.unit_id)?.name;
      return [foodTitle(food.name, item.amount, unit), ...figuresOf(nutrientsFor(food, item))];
    });
    // A meal without foods keeps its heading and note but gets no table.
    if (rows.length) parts.push({ columns: columns('Food'), rows });
  }
  const total = ['Total for the day', ...figuresOf(totalsOf(context, plan))];
  // This compares the formatted text, so targets of 2000, 150, 0 and 0 end in two dashes. Zeros in
  // the total stay as they are.
  const target = ['Daily target', ...figuresOf(plan.target).map((figure) => (figure === '0' ? '–' : figure))];
  // Only trainers see the targets.
  const hasTarget = !isForClient && Object.values(plan.target).some(Boolean);
  parts.push({ heading: 'The day' }, { columns: columns(''), rows: hasTarget ? [total, target] : [total] });
  return { title: `nutrition ${plan.name}`, parts };
}
