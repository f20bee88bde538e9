import { EmptyError } from 'rxjs';
import { RefusedRead, payloadOf, rowsOf, successOf } from './read-reply';
import { EMPTY_REPLY, type Reply } from './reply';

const message = 'things';
const reply = (payload: unknown): Reply => ({ message, result: { [message]: payload } });

describe('a read', () => {
  it.each([
    ['a list', reply([{ id: '2' }, { id: '1' }]), ['2', '1']],
    ['rows under their ids', reply({ 5: { id: '5' }, 12: { id: '12' } }), ['5', '12']],
    ['nothing', reply([]), []],
    ['null', reply(null), []],
  ])('brings the rows of %s', (_, answer, ids) => {
    expect(rowsOf<{ id: string }>(answer).map(({ id }) => id)).toEqual(ids);
  });

  it.each<[string, Reply]>([
    ['in the envelope', { message, error: 'No', result: {} }],
    ['in the payload', reply({ error: 'No' })],
    ['without a word', { message, result: null }],
  ])('that is refused %s is never "nothing there"', (_, answer) => {
    expect(() => rowsOf(answer)).toThrow(RefusedRead);
    expect(() => payloadOf(answer)).toThrow(RefusedRead);
  });

  it('that should bring a record in `success` is refused without one', () => {
    expect(successOf(reply({ success: { id: '5' } }))).toEqual({ id: '5' });
    expect(() => successOf(reply({}))).toThrow(RefusedRead);
  });

  it('of a session that is over is nobody’s business', () => {
    expect(() => rowsOf(EMPTY_REPLY)).toThrow(EmptyError);
  });
});
