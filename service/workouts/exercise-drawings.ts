/*
 * A person doing an exercise, seen from the side: the position of the head, the lines of the body, arms and
 * legs, and the weight. Coordinates are on a 96 by 96 grid.
 */
interface Pose {
  /**
   * The center of the head, which is drawn with a radius of 8.
   */
  readonly head: readonly [x: number, y: number];
  /**
   * Each text is one unbroken line through pairs of x and y: '43 36 54 42 64 40' runs from 43, 36
   * over 54, 42 to 64, 40. Feet end at y 80: half the line width of 7 takes them to 83.5, which
   * meets the ground drawn at 84.
   */
  readonly lines: readonly string[];
  /**
   * The center of the disc, placed at or near the hands. Leave it out for exercises without a
   * weight.
   */
  readonly weight?: readonly [x: number, y: number];
}

/**
 * The keys are the names used in the drawing column of exercise-library.ts, so renaming one here
 * means changing those rows too.
 */
const POSES = Object.entries<Pose>({
  squat: {
    head: [44, 20],
    lines: ['42 32 38 56 58 60 52 80 60 80', '43 36 54 42 64 40'],
    weight: [66, 40],
  },
  lunge: {
    head: [44, 18],
    lines: ['44 30 44 54 62 58 62 80 70 80', '44 54 32 68 16 76', '44 34 54 44 50 54'],
  },
  hinge: { head: [72, 32], lines: ['62 36 36 42 42 60 38 80 46 80', '60 38 60 64'], weight: [60, 68] },
  row: { head: [72, 32], lines: ['62 36 36 42 42 60 38 80 46 80', '60 38 50 56 60 60'], weight: [60, 62] },
  bridge: { head: [16, 66], lines: ['26 68 54 54 70 50 70 78 78 78', '28 70 44 78'] },
  bench: {
    head: [20, 52],
    lines: ['30 56 58 56 70 56 72 80 80 80', '34 54 34 28', '14 64 62 64'],
    weight: [34, 24],
  },
  push: { head: [76, 42], lines: ['66 46 40 58 14 76 14 80', '64 48 64 78 70 78'] },
  plank: { head: [78, 54], lines: ['68 58 40 64 14 74 14 80', '66 60 64 78 78 78'] },
  press: {
    head: [48, 30],
    lines: ['48 42 48 62 42 80', '48 62 54 80', '48 44 36 32 38 14', '48 44 60 32 58 14', '24 12 72 12'],
  },
  pull: {
    head: [48, 26],
    lines: ['48 38 48 60 44 78', '48 60 54 76', '48 40 34 30 34 12', '48 40 62 30 62 12', '20 10 76 10'],
  },
  curl: { head: [46, 18], lines: ['46 30 46 56 44 80 50 80', '46 34 44 50 58 42'], weight: [60, 40] },
  crunch: { head: [26, 54], lines: ['32 62 46 76 62 56 70 78 78 78', '34 64 46 56'] },
  jump: {
    head: [48, 16],
    lines: ['48 28 46 50 56 58 50 70', '46 50 38 60 32 68', '48 32 34 24 30 14', '48 32 62 24 66 14'],
  },
  run: {
    head: [54, 16],
    lines: ['52 28 46 50 62 56 58 72 64 72', '46 50 36 64 20 62', '51 32 62 42 72 36', '51 32 40 38 34 48'],
  },
});

/**
 * Pairs of name and finished SVG text, made once on loading. POSES has to be declared above this
 * line, while draw can follow because function declarations are hoisted.
 */
export const exerciseDrawings = POSES.map(([name, pose]) => [name, draw(pose)] as const);

function draw({ head: [x, y], lines, weight }: Pose): string {
  const limbs = lines.map((points) => `<polyline points="${points}"/>`).join('');
  // For the squat this puts a disc at 66, 40, over the hand that ends at 64, 40.
  const disc = weight ? `<circle cx="${weight[0]}" cy="${weight[1]}" r="7" fill="#7956ec"/>` : '';
  // Later shapes cover earlier ones, so the order matters: background, ground, head, limbs, and
  // the weight last, in front of the hands. The namespace is needed for the text to work as an
  // image file of its own.
  return (
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 96"><rect width="96" height="96" fill="#e8ebf0"/>' +
    `<path d="M8 84h80" stroke="#c9ced8" stroke-width="3"/><circle cx="${x}" cy="${y}" r="8" fill="#2e3947"/>` +
    `<g fill="none" stroke="#2e3947" stroke-width="7" stroke-linecap="round" stroke-linejoin="round">${limbs}</g>${disc}</svg>`
  );
}
