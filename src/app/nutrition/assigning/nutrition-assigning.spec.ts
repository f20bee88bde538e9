/*
 * Runs the assigning service with a stubbed write and checks both its result and whether the
 * client summary becomes stale. Nothing is sent, since the stub answers in place of the server.
 */
import { TestBed } from '@angular/core/testing';
import { WriteService } from '@core/data/write.service';
import { now } from '@core/records/clock';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { newAssignment } from '@core/ui/recurring-assignment/recurring-assignment';
import { clientSummary } from '@app/finances/finances.state';
import { NutritionAssigningService } from './nutrition-assigning.service';

it.each([
  [{ success: true }, true],
  [null, false],
])('reloads the client summary only after a plan was assigned: %j', async (answer, isNew) => {
  const state = TestBed.inject(StateService);
  const summary = state.of(clientSummary);
  // Stamped as just loaded; otherwise the summary could be stale from the start and the last check
  // would prove nothing.
  summary.lastestUpdateTime.set(now());
  vi.spyOn(TestBed.inject(WriteService), 'runWrite').mockResolvedValue(answer);
  // No field has an error, so the form passes its check and the outcome depends on the stubbed
  // answer.
  const errors = TestBed.runInInjectionContext(() => new FieldErrors(() => ({})));
  const form = { name: 'Lean', assignment: newAssignment(), isEmailed: false, errors };
  const recipients = { client_ids: ['1'], nutrition_id: '2' };
  expect(await TestBed.inject(NutritionAssigningService).assign(recipients, form)).toBe(isNew);
  expect(state.isStale(summary)).toBe(isNew);
});
