/*
 * Tests the data that event rows share, with stub services in place of the real ones. The first
 * test covers which trainers stay in a filter, and the second counts how often unknown names cause
 * the lists to be loaded again.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { TrainerModel } from '@core/people/trainer.model';
import { TrainerService } from '@core/people/trainer.service';
import { StorageService } from '@core/session/storage.service';
import { EventCategoryService } from '../event-category.service';
import { EventLocationService } from '../event-location.service';
import { EventModel } from '../event.model';
import { EventRowLists } from './event-row-lists';

// Of the ids 0 to 3, "0" stays without being a row, as it stands for no assigned trainer. "2" is
// deactivated, so it is dropped for clients only, and "3" is unknown, so it is dropped for both.
it.each([
  [true, ['0', '1']],
  [false, ['0', '1', '2']],
])('a filter of a client: %s keeps the trainers %j', async (isClientApp, ids) => {
  const rows = [new TrainerModel({ id: '1' }), new TrainerModel({ id: '2', is_deactivated: 1 })];
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: TrainerService, useValue: { getAll: () => Promise.resolve(rows) } },
      { provide: EventLocationService, useValue: {} },
      { provide: EventCategoryService, useValue: {} },
    ],
  });
  // Must come before the lists are created, as they read this once, in a field.
  vi.spyOn(TestBed.inject(StorageService), 'isClientApp').mockReturnValue(isClientApp);
  const lists = TestBed.runInInjectionContext(() => new EventRowLists());
  await lists.trainers.load();
  expect(lists.withoutRemoved(['0', '1', '2', '3'])).toEqual(ids);
});

it('names that were added later are loaded once, even if one stays unknown in many rows', async () => {
  const places = [{ id: '1', name: 'Studio' }];
  let loads = 0;
  const source = (rows: readonly object[]) => {
    // Copies the rows on each read, so a place pushed later stays unknown until the next load.
    const read = () => Promise.resolve([...rows]);
    return { useValue: { getAll: read, getAllWithRemoved: read, refreshStorage: () => Promise.resolve() } };
  };
  const locations = source(places);
  // A refresh calls this once, so `loads` counts refreshes.
  locations.useValue.refreshStorage = () => Promise.resolve(void loads++);
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: TrainerService, ...source([{ id: '1' }]) },
      { provide: EventLocationService, ...locations },
      { provide: EventCategoryService, ...source([{ id: '1' }]) },
    ],
  });
  const lists = TestBed.runInInjectionContext(() => new EventRowLists());
  const show = async (...events: object[]) => {
    for (const event of events) lists.findNew(new EventModel(event));
    // `findNew` doesn't return its promise, so this waits for a timer, which fires after the
    // pending promises have settled.
    await new Promise((done) => setTimeout(done));
    return loads;
  };
  const placeOf = (location_id: string) => lists.displayOf(new EventModel({ location_id })).locationName;

  // Nothing counts as missing before the lists have loaded, and "2" isn't noted as sought, so it
  // can still cause a load below.
  expect(await show({ location_id: '2' })).toBe(0);
  lists.enter();
  const known = { trainer_id: '1', location_id: '1', category_id: '1' };
  expect(await show({}, known, { ...known, trainer_id: null })).toBe(0);
  const deleted = Array.from({ length: 300 }, (_, index) => ({
    ...known,
    trainer_id: '9',
    location_id: index % 2 ? '1' : null,
  }));
  // The first of the 300 rows notes trainer "9" as sought, and the other 299 find it there.
  expect(await show(...deleted)).toBe(1);
  for (const [location_id, name] of [
    ['2', 'Park'],
    ['3', 'Pier'],
  ]) {
    places.push({ id: location_id, name });
    await show(...deleted, { ...known, location_id });
    expect(placeOf(location_id)).toBe(name);
  }
  // One load for the trainer and one for each of the two places; repeating them adds none.
  expect(await show(...deleted, { location_id: '3' })).toBe(3);
});
