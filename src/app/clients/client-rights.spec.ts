/*
 * Runs `seesOwnClientsOnly` against the real `BusinessService` with a stubbed stored user,
 * checking that either assigned-client permission alone is enough to limit a trainer.
 */
import { TestBed } from '@angular/core/testing';
import { BusinessService } from '@core/people/business.service';
import { StorageService } from '@core/session/storage.service';
import { seesOwnClientsOnly } from './client-rights';

it.each([
  [['CLIENTS'], false],
  [['CLIENTS', 'ONLY_SHOW_ASSIGNED_CLIENTS_INFO'], true],
  [['CLIENTS', 'ACCESS_ASSIGNED_CLIENTS_DATA'], true],
])('a trainer with %j sees only assigned clients: %s', (rights, isLimited) => {
  // Turns the names into flags: `['CLIENTS']` becomes `{ CLIENTS: 1 }`.
  const trainer_permissions = Object.fromEntries(rights.map((right) => [right, 1]));
  const getUser = () => ({ trainer_id: '5', trainer_permissions });
  TestBed.configureTestingModule({
    providers: [BusinessService, { provide: StorageService, useValue: { getUser } }],
  });
  // `seesOwnClientsOnly` calls `inject`, which throws outside an injection context.
  expect(TestBed.runInInjectionContext(seesOwnClientsOnly)).toBe(isLimited);
});
