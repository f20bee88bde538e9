/*
 * The workout plans of the demo business. Each line is an exercise: name, columns, sets and a note. The columns are
 * k(ilograms), r(epetitions), p(ause), t(ime), d(istance) and e(ffort from 0 to 10), and each set lists its values in that
 * order. "+" starts an exercise that alternates with the one before, and "#" starts a circuit with its instructions.
 */

export interface DemoExercise {
  readonly name: string;
  /** One letter per column. */
  readonly columns: string;
  /**
   * One inner list per set, with its values in the order of the columns: for "krp", [14, 10, 60]
   * means 14 kilograms, 10 repetitions and a pause of 60.
   */
  readonly sets: readonly (readonly number[])[];
  /**
   * Empty if there is none. For a circuit described in words, it holds the instructions with their
   * line breaks.
   */
  readonly note: string;
  /**
   * "superset" marks an exercise that joins the group before it; the one that opens the group
   * keeps "single" or "circuit".
   */
  readonly mode: 'single' | 'superset' | 'circuit';
}

export interface DemoPlan {
  /**
   * Programs look plans up by this exact name, so after a change here a program day would lose its
   * plan without an error unless the program's table changes too.
   */
  readonly name: string;
  /**
   * One of PLAN_CATEGORIES, or empty. The type is a plain string, so the compiler won't catch a
   * typo.
   */
  readonly category: string;
  readonly isOlder?: true;
  readonly start?: string;
  readonly end?: string;
  /**
   * Must contain at least one exercise: groupsOf would turn an empty text into one exercise
   * without a name.
   */
  readonly exercises: string;
}

export const PLAN_CATEGORIES = ['Strength', 'Conditioning', 'Mobility', 'First weeks'];

/**
 * Shared by several plans, so a change shows up in each of them.
 */
const WARM_UP = 'Warm up: 5 minutes on the rowing machine, then 10 easy squats and 10 arm circles.';
const COOL_DOWN = 'Cool down: walk for 3 minutes, then stretch hips and chest for 30 seconds each.';

/**
 * An exercise line needs a "|"; without one it is read as part of the line above. Sets are
 * separated by a comma and a space, and their values by exactly one space: a missing space after
 * the comma gives NaN, and a doubled one between values adds a 0.
 */
export const DEMO_PLANS: readonly DemoPlan[] = [
  {
    name: 'Full body A',
    category: 'Strength',
    start: WARM_UP,
    end: COOL_DOWN,
    exercises: `
Goblet squat|krp|14 10 60, 16 10 60, 16 8 90|Elbows inside the knees at the bottom.
Dumbbell bench press|krp|12 10 60, 14 8 60, 14 8 90
+Single-arm dumbbell row|krp|14 10 60, 16 10 60, 16 10 90|Each side.
Romanian deadlift|krp|30 10 90, 35 8 90, 35 8 90|Stop when your back starts to round.
Plank|tp|40 30, 40 30, 50 30
+Dead bug|rp|8 30, 8 30, 8 30|Each side, slowly.`,
  },
  {
    name: 'Full body B',
    category: 'Strength',
    start: WARM_UP,
    end: COOL_DOWN,
    exercises: `
Trap bar deadlift|krpe|50 6 120 6, 60 6 120 7, 60 5 120 8|Add 2.5 kg when the last set feels like a 7 or less.
Seated dumbbell press|krp|8 10 60, 10 8 60, 10 8 90
+Lat pulldown|krp|30 12 60, 35 10 60, 35 10 90
Reverse lunge|krp|8 10 60, 8 10 60, 10 8 60|Each leg.
Pallof press|krp|10 12 45, 10 12 45
Farmer's carry|ktp|16 40 60, 16 40 60, 20 30 60`,
  },
  {
    name: 'Upper body strength',
    category: 'Strength',
    start: 'Warm up: band pull-aparts and wall slides, 2 rounds of 12.',
    exercises: `
Barbell bench press|krpe|40 8 120 6, 45 6 120 7, 50 5 150 8, 50 5 150 8|Have somebody spot you for the last set.
Bent-over row|krp|35 10 90, 40 8 90, 40 8 90
Overhead press|krp|20 8 90, 25 6 90, 25 6 90
Lateral raise|krp|5 15 45, 5 15 45, 6 12 45
+Face pull|krp|15 15 45, 15 15 45, 17.5 12 45
Hammer curl|krp|8 12 45, 10 10 45
+Triceps pushdown|krp|15 12 45, 17.5 10 45`,
  },
  {
    name: 'Lower body strength',
    category: 'Strength',
    start: 'Warm up: 5 minutes on the bike, then ankle rocks and glute bridges.',
    exercises: `
Barbell back squat|krpe|40 8 120 6, 50 6 150 7, 55 5 150 8, 55 5 150 8|Stop while you still have two good reps left.
Barbell hip thrust|krp|50 10 90, 60 10 90, 60 8 90
Bulgarian split squat|krp|8 8 90, 10 8 90|Each leg.
Lying leg curl|krp|25 12 60, 25 12 60, 30 10 60
+Standing calf raise|krp|30 15 60, 30 15 60, 35 12 60`,
  },
  {
    name: 'Kettlebell circuit',
    category: 'Conditioning',
    start: 'One kettlebell, 12 to 16 kg, and room to swing it.',
    exercises: `
Kettlebell swing|krp|12 15 45, 16 15 45, 16 15 60|Snap your hips. Your arms only guide.
#Four rounds|Kettlebell clean and press: 6 each side
Goblet squat: 12
Mountain climber: 30 seconds
Rest for a minute after each round.
Suitcase carry|ktp|16 30 30, 16 30 30|Each side, without leaning.`,
  },
  {
    name: 'Rowing intervals',
    category: 'Conditioning',
    start: 'Row gently for 5 minutes before you begin.',
    end: 'Row for 5 minutes, slowing down as you go.',
    exercises: `
Rowing machine|tpe|240 120 7, 240 120 7, 240 120 8, 240 120 9|Same pace each time: the last one is the hard one.`,
  },
  {
    name: 'Hotel room, 20 minutes',
    category: 'Conditioning',
    start: 'No equipment. Three rounds with as little rest as you need.',
    exercises: `
Push-up|rp|12 30, 12 30, 10 30|Drop to your knees if your back starts to sag.
+Jump squat|rp|12 30, 12 30, 12 30
+Mountain climber|tp|30 30, 30 30, 30 30
Side plank|tp|30 20, 30 20|Each side.`,
  },
  {
    name: 'Hip and shoulder mobility',
    category: 'Mobility',
    start: 'On rest days, or before training. None of this should hurt.',
    exercises: `
Cat and cow|r|10, 10
Hip flexor stretch|t|45, 45|Each side. Squeeze the glute of the back leg.
+Thoracic rotation|r|8, 8|Each side.
Ankle rocks|r|12, 12
Wall slides|r|10, 10`,
  },
  {
    name: 'Strong back for desk workers',
    category: 'Mobility',
    exercises: `
Band pull-apart|r|15, 15, 15
Bird dog|r|8, 8, 8|Each side. Hold for a breath.
+Glute bridge|r|12, 12, 12
Hamstring stretch|t|30, 30|Each leg.`,
  },
  {
    name: 'First session',
    category: 'First weeks',
    start: 'We learn the movements. Stop while it still feels easy.',
    exercises: `
Box squat|rp|10 60, 10 60|Down to a bench, without a bar.
Knee push-up|rp|8 60, 8 60
Seated cable row|krp|15 12 60, 20 12 60
Glute bridge|rp|12 45, 12 45
Plank|tp|20 45, 20 45`,
  },
  {
    name: 'After the first month',
    category: 'First weeks',
    start: WARM_UP,
    exercises: `
Goblet squat|krp|8 12 60, 10 10 60, 10 10 60
Incline dumbbell press|krp|6 12 60, 8 10 60, 8 10 60
+Chest-supported row|krp|8 12 60, 10 10 60, 10 10 60
Dumbbell step-up|krp|4 10 60, 6 10 60|Each leg.
Dead bug|rp|8 30, 8 30`,
  },
  {
    name: 'Five-kilometre run, easy',
    category: '',
    start: 'Run slowly enough to talk. Walk for a minute whenever you like.',
    exercises: `
Treadmill run|te|1800 5`,
  },
  {
    name: 'Classic three-day split: push',
    category: 'Strength',
    isOlder: true,
    exercises: `
Barbell bench press|krp|40 10 90, 45 8 90, 45 8 90|Feet flat on the floor.
Seated dumbbell press|krp|10 10 60, 10 10 60, 10 10 60
Cable crossover|krp|10 12 60, 10 12 60
+Triceps pushdown|krp|15 12 60, 15 12 60`,
  },
  {
    name: 'Classic three-day split: pull',
    category: 'Strength',
    isOlder: true,
    exercises: `
Barbell deadlift|krp|60 6 120, 70 5 120, 70 5 120
Lat pulldown|krp|30 12 60, 35 10 60, 35 10 60
Barbell curl|krp|15 12 60, 20 10 60`,
  },
  {
    name: 'Bootcamp in the park',
    category: '',
    isOlder: true,
    exercises: `
#Burpee|rp|10 15
+Skipping|tp|60 15
+Bench dip|rp|12 60
Treadmill run|dt|2 720|If the sun is out, run once around the lake instead.`,
  },
];

/** The exercises of a plan, by group. */
export function groupsOf({ exercises }: DemoPlan): DemoExercise[][] {
  // Each inner list holds exercises that alternate or form a circuit, or a single one. "Full body
  // A" has six lines and gives four groups, of one, two, one and two exercises.
  const groups: DemoExercise[][] = [];
  // The lines after the first one of a circuit are its instructions, unless they have columns.
  for (const line of exercises.trim().split(/\n(?=[^|\n]*\|)/)) {
    // Parts may be absent, as in "Treadmill run|te|1800 5", which has no note. A fifth part would
    // be dropped, so notes can't contain "|".
    const [start = '', columns = '', sets = '', note = ''] = line.split('|');
    const isCircuit = start.startsWith('#');
    // A circuit has two forms. "#Burpee|rp|10 15" has columns and sets like other exercises.
    // "#Four rounds" has no third part, so its second part is text, together with the following
    // lines that have no "|".
    const isText = isCircuit && !sets;
    // Without the check for text, instructions would end up as columns, and the absent sets as one
    // set with a 0, since Number('') is 0. Otherwise "12 30, 10 30" becomes [[12, 30], [10, 30]].
    const exercise = {
      name: start.replace(/^[+#]/, ''),
      columns: isText ? '' : columns,
      sets: isText ? [] : sets.split(', ').map((values) => values.split(' ').map(Number)),
      note: isText ? columns : note,
      mode: isCircuit ? 'circuit' : start.startsWith('+') ? 'superset' : 'single',
    } as const;
    // Joins the latest group, so in the bootcamp plan burpee, skipping and bench dip form one
    // group and the treadmill run the next. A "+" on the very first line has no group to join, and
    // its exercise is dropped without an error.
    if (start.startsWith('+')) groups.at(-1)?.push(exercise);
    else groups.push([exercise]);
  }
  return groups;
}
