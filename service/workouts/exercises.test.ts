/*
 * Sends exercise requests to one opened service, as an owner and, for the isolation checks, as a
 * visitor of a second business. The tests share that service's data, so their order matters. The
 * first counts exercises page by page before others are added. The second removes what it added
 * and expects no name with "odd" to be left. The third adds "Odd row" and leaves it there.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { demoPassword } from '../demo/logins.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

interface Row {
  readonly id: string;
  readonly name: string;
  readonly video_link?: string | null;
  readonly plans?: readonly string[];
}

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;

before(async () => {
  service = await openService();
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

const found = (get_params: object): Promise<Row[]> => owner.get('qzexercises', { get_params });
const names = (rows: readonly Row[]) => rows.map(({ name }) => name);

it('finds exercises by page, name, muscle and id', async () => {
  // With 20 on each full page, 9 on page 6 and none on page 7, the list has 5 × 20 + 9 = 109
  // exercises. Adding one to the library changes these counts.
  const pages = await Promise.all([1, 2, 6, 7].map((page) => found({ page })));
  assert.deepEqual(
    pages.map(({ length }) => length),
    [20, 20, 9, 0],
  );
  // The rest pattern collects any further matches, so an empty `others` proves that the search
  // ignores case and finds exactly one exercise.
  const [goblet, ...others] = await found({ search_term: 'GOBLET' });
  assert.deepEqual([goblet?.name, others], ['Goblet squat', []]);
  assert.deepEqual(names(await found({ search_term: { exercise_id: goblet?.id } })), ['Goblet squat']);
  const calves = await found({ section: 'qz_primary_muscles', category: 'Calves' });
  assert.ok(names(calves).includes('Skipping') && !names(calves).includes('Goblet squat'));
  // Plain objects inherit a property called "constructor", so a section name from the request must
  // not be resolved through inherited properties.
  assert.deepEqual(await found({ section: 'constructor', category: 'Calves' }), []);

  const [legs]: Row[] = await owner.get('exercise_categories');
  const ofLegs: Row[] = await owner.get('exercises', { category_id: legs?.id, offset: 0, limit: 100 });
  assert.ok(names(ofLegs).includes('Wall sit') && !names(ofLegs).includes('Plank'));
});

it("hides a business's own exercises and videos from other businesses", async () => {
  const exercise = { name: 'Odd lift', qz_video_url: 'youtu.be/a1', description: 'Lift.' };
  const invalid = await owner.set('qzexercise', { ...exercise, qz_video_url: 'none' });
  assert.match(invalid.error, /link to a video/);
  // Only "Frontal" is expected back from the two movements, and as JSON text rather than as a
  // list.
  const { success: id } = await owner.set('qzexercise', {
    ...exercise,
    qz_plan_movements: ['Frontal', 'Up'],
  });
  const [stored] = await found({ search_term: 'odd lift' });
  assert.partialDeepStrictEqual(stored, { id, is_custom_exercise: 1, qz_plan_movements: '["Frontal"]' });

  const [plank]: Row[] = await owner.get('exercises', { search: 'side plank' });
  const exercise_id = plank?.id;
  await owner.set('manage_exercise_video', { mode: 'edit', exercise_id, video_link: 'www.site.org/v' });
  const custom = { name: 'Odd twist', category_id: (await owner.get('exercise_categories'))[0]?.id };
  const { success: customId } = await owner.set('custom_exercise', { id: null, ...custom });

  // A plan can contain both kinds of exercises.
  const [twist] = await found({ search_term: { exercise_id: customId } });
  assert.partialDeepStrictEqual(twist, { name: 'Odd twist', is_qz_exercise: 0, is_custom_exercise: 1 });
  // Looks the exercise up by id and returns the names of the plans that contain it.
  const plansWith = async (its: string) => (await found({ search_term: { exercise_id: its } }))[0]?.plans;
  const exercises = { 1: [{ name: 'Lift', exercise_id: id }] };
  const { workout_id } = await owner.set('qz_workout', { qz_workout_name: 'Odd plan', exercises });
  assert.deepEqual([await plansWith(id), await plansWith(customId)], [['Odd plan'], []]);
  // The client keeps a plan that was deleted from the library.
  const [client] = Object.values<{ id: string; first: string }>(await owner.get('clients'));
  await owner.set('workout_recurring', { client_ids: [client?.id], workout_id });
  await owner.remove('workout', workout_id);
  // Turning the list into text joins its entries with commas. The pattern allows no comma after
  // the first name, so it also proves that the client's copy is the only plan left.
  assert.match(String(await plansWith(id)), RegExp(`^Odd plan \\(${client?.first} [^,]+\\)$`));

  const email = 'chain@example.com';
  const { result } = await service.visitor.login({ email, password: demoPassword });
  // The login answer lists the `extra_pts` of this account; passing an id from it selects the
  // business to sign in to.
  const other = await service.visitor.signIn(email, { extra_pt_id: result.extra_pts[0].id });
  const linkFor = async (visitor: Visitor) =>
    (await visitor.get('exercise_details', { id: exercise_id })).custom_exercise_video_url;
  // Both visitors ask for the same library exercise, but the link belongs to the owner's business
  // alone.
  assert.deepEqual([await linkFor(owner), await linkFor(other)], ['www.site.org/v', null]);
  // Newer plans show the video too.
  const [shared] = await found({ search_term: { exercise_id } });
  assert.partialDeepStrictEqual(shared, { is_qz_exercise: 1, video_link: 'www.site.org/v' });
  assert.deepEqual(await other.get('qzexercises', { get_params: { search_term: 'odd' } }), []);

  // The other business tries first, while the exercise still exists, so its error can't come from
  // an earlier removal. One code deletes both kinds of exercises.
  for (const its of [id, customId]) {
    assert.ok((await other.remove('custom_exercise', its)).error);
    assert.equal((await owner.remove('custom_exercise', its)).error, undefined);
  }
  assert.ok((await owner.remove('custom_exercise', exercise_id)).error);
  assert.deepEqual(names(await found({ search_term: 'odd' })), []);
});

it('returns typed descriptions as HTML, so that nothing after a "<" is lost', async () => {
  const [category]: Row[] = await owner.get('exercise_categories');
  const exercise = { name: 'Odd row', category_id: category?.id, description: 'Back angle <hip angle' };
  const { success: id } = await owner.set('custom_exercise', { id: null, ...exercise });
  assert.equal((await owner.get('exercise_details', { id })).description, 'Back angle &lt;hip angle');
});
