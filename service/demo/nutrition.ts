/*
 * Fills the store with foods, nutrition plans and their assignments to clients. Each plan lists
 * its meals as text, and mealOf turns a food line into a food id, an amount and a unit id by
 * looking up the name among the stored foods. The order is therefore fixed: own foods go in before
 * the plans that use them, and the plans before they are assigned. Active clients must exist by
 * then, as they are picked by position.
 */
import { addDays } from '../../src/app/core/records/plain-days.ts';
import { NUTRIENTS } from '../../src/app/nutrition/foods/nutrients.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { assignPlan } from '../nutrition/assigned-plans.ts';
import { libraryFoods, ownFoods, readNutrients } from '../nutrition/food-record.ts';
import { nutritionPlans } from '../nutrition/plan-record.ts';
import { activeClients } from './people.ts';

interface DemoPlan {
  readonly name: string;
  readonly note: string;
  /** Energy, protein, carbohydrates and fat per day. */
  readonly target: readonly [number, number, number, number];
  /**
   * By meal, with a line for each food and its amount. The unit is grams if none is given. Lines starting with "#" are
   * notes.
   */
  readonly meals: Readonly<Record<string, string>>;
}

/**
 * The order matters: assignPlans takes the stored plans by position, so a new plan belongs at the
 * end. Food names must match a stored food letter for letter, commas included, or mealOf throws.
 */
const PLANS: readonly DemoPlan[] = [
  {
    name: 'Lean and strong, 2,000 kcal',
    note: 'Four meals a day. Drink two litres of water, and eat as many vegetables as you like.',
    target: [2000, 150, 200, 65],
    meals: {
      Breakfast: `
# Within an hour of waking up.
Oats, rolled, dry|80
Greek yoghurt, 2% fat|150
Blueberries|1 cup`,
      Lunch: `
Chicken breast, grilled|200
Brown rice, cooked|180
Broccoli, cooked|1 cup
Olive oil|1 tablespoon`,
      Snack: `
Apple|1 medium
Almonds|1 handful`,
      Dinner: `
Salmon fillet, baked|150
Potato, boiled|1 medium
Spinach, cooked|1 cup`,
    },
  },
  {
    name: 'Training day, extra carbs before the session',
    note: 'For days with an evening session.',
    target: [2600, 160, 330, 70],
    meals: {
      Breakfast: `
Bread, wholemeal|3 slice
Egg, boiled|2 medium
Tomato|1 medium
Avocado|1 half
Orange juice|1 cup`,
      Lunch: `
Turkey breast, roasted|120
Pasta, wholemeal, cooked|2 cup
Tomatoes, tinned|200
Parmesan|2 tablespoon
Olive oil|1 tablespoon`,
      'Before the session': `
# Two hours before.
Banana|2 medium
Rice cake, unsalted|3 piece
Honey|2 tablespoon`,
      'After the session': `
Whey protein powder|1 scoop
Milk, 2% fat|1 cup`,
      Dinner: `
Beef sirloin steak, lean, grilled|120
Sweet potato, baked|2 medium
Green beans, cooked|1 cup`,
    },
  },
  {
    name: 'Vegetarian, 1,800 kcal',
    note: '',
    target: [1800, 95, 210, 60],
    meals: {
      Breakfast: `
Skyr, plain|1 pot
Muesli, with dried fruit and nuts|60
Raspberries|1 cup`,
      Lunch: `
Lentils, cooked|1 cup
Quinoa, cooked|1 cup
Feta|3 cube
Rocket|2 cup
Pumpkin seeds|1 tablespoon`,
      Snack: `
Hummus|3 tablespoon
Carrot, raw|2 medium`,
      Dinner: `
Tofu, firm|170
Basmati rice, cooked|1 cup
Pepper, red|1 medium
Olive oil|1 tablespoon
Soy sauce|1 tablespoon`,
    },
  },
  {
    name: 'Race week hydration',
    note: 'On top of your usual meals, starting three days before the race.',
    target: [0, 0, 0, 0],
    meals: {
      Morning: `
Water|3 glass
Orange juice|1 cup`,
      Afternoon: `
Water|3 glass
Coconut water|1 cup`,
      Training: `
Sports drink|1 bottle`,
    },
  },
  {
    name: 'Muscle gain, 3,000 kcal',
    note: "If the scales haven't moved in a week, add a spoonful of oil or a slice of bread.",
    target: [3000, 180, 370, 90],
    meals: {
      Breakfast: `
Oats, rolled, dry|100
Milk, whole|1 cup
Banana|1 medium
Peanut butter|1 tablespoon`,
      Lunch: `
Beef mince, 5% fat, cooked|150
White rice, cooked|2 cup
Kidney beans, cooked|1 cup`,
      Snack: `
Harbour protein balls|75
Greek yoghurt, whole milk|1 pot`,
      Dinner: `
Chicken thigh, skinless, roasted|3 thigh
Potato, baked with skin|2 medium
Avocado|1 half
Broccoli, cooked|1 cup`,
    },
  },
];

/** Adds nutrition plans, and assigns them to clients. */
export function addNutrition(context: Context): void {
  addOwnFoods(context);
  for (const { name, note, target, meals } of PLANS) {
    // The tuple has no labels, so this line fixes its order: [2000, 150, 200, 65] becomes energy
    // 2000, protein 150, carbohydrates 200 and fat 65.
    const [energy, protein, carbohydrates, fat] = target;
    nutritionPlans(context).add({
      name,
      note,
      client_id: null,
      target: { energy, protein, carbohydrates, fat },
      meals: Object.entries(meals).map(([meal, lines]) => mealOf(context, meal, lines)),
    });
  }
  assignPlans(context);
}

function addOwnFoods(context: Context): void {
  // Pairs the figures with NUTRIENTS by position, so the lists below must follow its order. These
  // foods have no units, so a plan line that names one for them would throw.
  const add = (name: string, gram: number, figures: readonly number[]) => {
    const nutrients = readNutrients(
      Object.fromEntries(NUTRIENTS.map((nutrient, at) => [nutrient, figures[at]])),
    );
    ownFoods(context).add({ name, gram, nutrients, units: [] });
  };
  add('Harbour protein balls', 25, [108, 4.6, 11.2, 6.4, 5.1, 1.3, 1.8, 0.02]);
  add('Green smoothie from the studio', 100, [52, 1.4, 10.6, 7.9, 0.6, 0.1, 1.7, 0.012]);
}

function mealOf(context: Context, name: string, text: string) {
  // The texts begin with a line break, which leaves an empty first line to drop.
  const lines = text.split('\n').filter(Boolean);
  // Library foods come first, so they win over an own food of the same name.
  const foods = [...libraryFoods(context).all(), ...ownFoods(context).all()];
  // Only the first note line is kept, without its "# ".
  return {
    name,
    note: lines.find((line) => line.startsWith('#'))?.slice(2) ?? '',
    items: lines
      .filter((line) => !line.startsWith('#'))
      .map((line) => {
        // The bar separates name and amount because names contain commas. "Apple|1 medium" gives
        // the amount 1 and the unit "medium", while "Oats, rolled, dry|80" has no unit name and
        // ends up with the amount 80 and the unit id "0". A unit name must be a single word, as
        // anything after a second space is dropped.
        const [foodName = '', quantity = ''] = line.split('|');
        const [amount, unitName] = quantity.split(' ');
        const food = foods.find((one) => one.name === foodName);
        const unit = food?.units.find((one) => one.name === unitName);
        // Stops on a misspelt food and also on a unit that the food doesn't have, rather than
        // falling back to grams.
        if (!food || (unitName && !unit)) throw new Error(`No such food: ${line}`);
        return { food_id: food.id, amount: Number(amount), unit_id: unit?.id ?? '0' };
      }),
  };
}

function assignPlans(context: Context): void {
  const clients = activeClients(context);
  const today = dayOf(context.now);
  const [lean, training, vegetarian, race, muscle] = nutritionPlans(context).all();
  // The start counts days from today and is negative for the past. Without a repeat, no recurrence
  // fields are passed.
  const assign = (plan: typeof lean, index: number, start: number, repeat: object = {}) =>
    assignPlan(
      {
        nutrition_id: plan?.id,
        client_id: clients[index]?.id,
        nutrition_start_date: addDays(today, start),
        ...repeat,
      },
      context,
    );
  // The end is counted from today and not from the start: the vegetarian plan, with start -3 and
  // daily(4), runs from three days ago until four days from now.
  const daily = (days: number) => ({
    'is-recurring': 1,
    repeatype: 'daily',
    frequency: 1,
    end_date: addDays(today, days),
  });
  const weekly = { ...daily(70), repeatype: 'weekly' };
  assign(lean, 0, -6, daily(12));
  assign(training, 0, 2);
  assign(race, 0, 2);
  assign(muscle, 1, -20, weekly);
  assign(vegetarian, 2, -3, daily(4));
  assign(lean, 3, 1, weekly);
}
