/*
 * Runs PlansByCategory against fake services, one of which fails for a category that the test can
 * switch. It follows the rows and their selected counts from the first refresh through a failed
 * and then a successful load.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { of, throwError } from 'rxjs';
import { ServiceCateService } from '@app/catalogue/service-cate.service';
import { WorkoutModel } from '../workout.model';
import { WorkoutService } from '../workout.service';
import { PlansByCategory } from './plans-by-category';

it('shows an error for a category that failed to load, not an empty list, and loads it again', async () => {
  const plan = (id: string) => new WorkoutModel({ id, name: `Plan ${id}` });
  // The empty id holds the plans that appear under Others.
  const plans = new Map([
    ['1', [plan('11'), plan('12')]],
    ['2', []],
    ['', [plan('31')]],
  ]);
  let failingId = '1';
  const getWorkoutsInCategory = vi.fn((id = '') =>
    id === failingId ? throwError(() => new Error()) : of(plans.get(id)),
  );
  // The order values are strings: compared as text, '10' would come before '9', but Strength is
  // expected first.
  const categories = [
    { id: '2', name: 'Mobility', order: '10' },
    { id: '1', name: 'Strength', order: '9' },
  ];
  TestBed.configureTestingModule({
    providers: [
      { provide: ServiceCateService, useValue: { getAll: () => of(categories) } },
      { provide: WorkoutService, useValue: { getWorkoutsInCategory } },
    ],
  });
  // Plan 12 belongs to Strength and 31 to Others.
  const chosen = signal(['12', '31']);
  const list = TestBed.runInInjectionContext(() => new PlansByCategory(chosen));
  await list.refresh();
  const counts = () => list.rows().map(({ name, selected }) => `${name} ${selected()}`);
  // Strength shows 0 although plan 12 is chosen, because its plans couldn't be loaded.
  expect(counts()).toEqual(['Strength 0', 'Mobility 0', 'Others 1']);

  const [strength, mobility] = list.rows();
  expect(await list.open(mobility)).toEqual([]);
  // Null stands for the failure, in contrast to the empty list of Mobility.
  expect(await list.open(strength)).toBeNull();
  // Lets Strength load. The empty id would fail from now on, yet Others keeps its count below.
  failingId = '';
  expect(await list.open(strength)).toHaveLength(2);
  expect(counts()).toEqual(['Strength 1', 'Mobility 0', 'Others 1']);
  // Five calls for three ids leave room for two repeats, at least one of which is the new attempt
  // for Strength.
  expect(getWorkoutsInCategory).toHaveBeenCalledTimes(5);
});
