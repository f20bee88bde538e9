/*
 * Checks how the category list is read, against a fake HTTP backend. All steps share one service,
 * so their order matters: the rejected read has to come before the good one, whose list is then
 * held.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { ExpensesCategoryService } from './expenses-category.service';

describe('ExpensesCategoryService', () => {
  it('reads its list with a "set" request and rejects invalid replies', async () => {
    TestBed.configureTestingModule({ providers: [provideHttpClientTesting()] });
    const service = TestBed.inject(ExpensesCategoryService);
    const requests = TestBed.inject(HttpTestingController);
    const answer = async (payload: object) => {
      const reading = service.getAll();
      // The request may go out after some asynchronous work, so expectOne is retried until it
      // stops throwing.
      const request = await vi.waitFor(() => requests.expectOne(({ url }) => url.includes('/data/set/')));
      expect(JSON.parse(request.request.body)).toMatchObject({ expense_categories: { action: 'get' } });
      request.flush({ message: 'expense_categories', result: { expense_categories: payload } });
      return reading;
    };
    await expect(answer({})).rejects.toThrow();
    expect(await answer({ result: [{ id: '1', name: 'Rent' }] })).toMatchObject([{ id: '1', name: 'Rent' }]);
    // Nothing is flushed here, so this resolves only from the list already held.
    expect(await service.getAll()).toHaveLength(1);
    requests.verify();
  });
});
