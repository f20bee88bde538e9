import { Subject } from 'rxjs';
import { ListState, createSlice } from '@core/state/slice';
import { PagedList, type PageRequest } from './paged-list';

describe('PagedList', () => {
  function open() {
    const slice = createSlice(ListState<number>, { pageSize: 2 });
    const requests: (PageRequest & { reply: Subject<readonly number[]> })[] = [];
    const list = new PagedList(
      () => slice,
      (request) => {
        const reply = new Subject<readonly number[]>();
        requests.push({ ...request, reply });
        return reply;
      },
    );
    const answer = (at: number, rows: number[]) => {
      requests[at].reply.next(rows);
      requests[at].reply.complete();
    };
    return { slice, list, requests, answer };
  }

  it('moves on only after a reply, until a page comes back short', async () => {
    const { slice, list, requests, answer } = open();
    const first = list.reload();
    await list.more();
    expect(requests).toHaveLength(1);
    answer(0, [1, 2]);
    await first;

    const failed = list.more();
    requests[1].reply.error(new Error('gone'));
    await failed;
    expect([slice.page(), slice.hasFailed()]).toEqual([1, true]);

    const second = list.more();
    expect(requests[2]).toMatchObject({ page: 2, offset: 2 });
    answer(2, [3]);
    await second;
    expect([slice.items(), slice.isMoreItem(), slice.hasFailed()]).toEqual([[1, 2, 3], false, false]);
    await list.more();
    expect(requests).toHaveLength(3);
  });

  it('shows what was asked for last, and ends both waits', async () => {
    const { slice, list, answer } = open();
    const old = list.reload();
    const latest = list.reload();
    answer(1, [9]);
    answer(0, [1, 2]);
    await Promise.all([old, latest]);
    expect(slice.items()).toEqual([9]);
  });
});
