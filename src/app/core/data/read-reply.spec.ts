/*
 * Checks how the readers turn a reply into rows or a record, and which error they throw when there
 * is nothing to return. The replies are built by hand, so no server or test bed is involved.
 */
import { EmptyError } from 'rxjs';
import { RefusedRead, payloadOf, rowsOf, successOf } from './read-reply';
import { EMPTY_REPLY, type Reply } from './reply';

const message = 'things';
/**
 * Stores the payload under the key that `message` names, which is where `stripData` looks for it.
 */
const reply = (payload: unknown): Reply => ({ message, result: { [message]: payload } });

describe('reading a reply', () => {
  // JavaScript lists integer keys in ascending order, so 5 comes before 12, while a list keeps the
  // order it was sent in.
  it.each([
    ['a list', reply([{ id: '2' }, { id: '1' }]), ['2', '1']],
    ['an object with ids as keys', reply({ 5: { id: '5' }, 12: { id: '12' } }), ['5', '12']],
    ['an empty list', reply([]), []],
    ['null', reply(null), []],
  ])('returns the rows of %s', (_, answer, ids) => {
    expect(rowsOf<{ id: string }>(answer).map(({ id }) => id)).toEqual(ids);
  });

  it.each<[string, Reply]>([
    ['in the reply', { message, error: 'No', result: {} }],
    ['in the payload', reply({ error: 'No' })],
    ['without a reason', { message, result: null }],
  ])('throws for a refusal %s', (_, answer) => {
    expect(() => rowsOf(answer)).toThrow(RefusedRead);
    expect(() => payloadOf(answer)).toThrow(RefusedRead);
  });

  it('accepts `success: false`, which can be the answer to a question', () => {
    expect(payloadOf(reply({ success: false, lost: ['3'] }))).toEqual({ success: false, lost: ['3'] });
  });

  it('throws if the record in `success` is missing', () => {
    expect(successOf(reply({ success: { id: '5' } }))).toEqual({ id: '5' });
    // The empty payload itself is accepted; it is the missing `success` that makes `successOf`
    // throw.
    expect(() => successOf(reply({}))).toThrow(RefusedRead);
  });

  it('throws an `EmptyError` if the session has ended', () => {
    expect(() => rowsOf(EMPTY_REPLY)).toThrow(EmptyError);
  });
});
