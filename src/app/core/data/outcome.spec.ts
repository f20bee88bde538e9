/*
 * Runs `outcome` over a table of service replies, and then over replies that mean an ended
 * session. A table row holds a title, the reply, the rule for success, and the expected `done` and
 * `error`. Most rows keep the payload under the reply's own message; the deletions have `success`
 * as their message and may have a plain true as their result.
 */
import { outcome } from './outcome';

describe('outcome', () => {
  // The message is also the key of the payload, so `reply({ success: 0 })` gives `{ message: 'x',
  // result: { x: { success: 0 } } }`.
  const code = 'x';
  const reply = (payload: unknown, more = {}) => ({ message: code, result: { [code]: payload }, ...more });

  it.each([
    ['success', reply({ success: true }), 'success', true, ''],
    ['a new id as success', reply({ success: '41' }), 'success', true, ''],
    ['no success', reply({}), 'success', false, ''],
    [
      'an error in the payload despite a result',
      reply({ success: true, error: 'No' }),
      'result',
      false,
      'No',
    ],
    ['an error inside success', reply({ success: { error: 'No' } }), 'success', false, 'No'],
    ['an error in the reply', { ...reply({ success: true }), error: 'No' }, 'success', false, 'No'],
    ['several errors', reply({ errors: ['A', 'B'] }), 'success', false, 'A<br/>B'],
    ['a deletion', { message: 'success', result: { success: true } }, 'result', true, ''],
    [
      'a deletion with the success rule',
      { message: 'success', result: { success: true } },
      'success',
      true,
      '',
    ],
    ['a deletion that returns true', { message: 'success', result: true }, 'result', true, ''],
    ['a deletion without a payload', { message: 'success', result: true }, 'payload', true, ''],
    ['an empty answer to a deletion', { message: 'success', result: {} }, 'payload', false, ''],
    ['no result', { message: code }, 'result', false, ''],
    ['a failure without a reason', reply({ success: false }), 'result', false, ''],
    ['a failure as a number', reply({ success: 0 }), 'result', false, ''],
    ['false as the payload', reply(false), 'result', false, ''],
  ] as const)('%s', (_, given, rule, done, error) => {
    expect(outcome(given, rule)).toMatchObject({ done, error, ended: false });
  });

  it('is neither success nor failure if the session has ended', () => {
    // Here `done` is false although nothing was refused, so callers must look at `ended` before
    // they report a failure.
    expect(outcome({}, 'result')).toMatchObject({ done: false, ended: true, error: '' });
    expect(outcome(null)).toMatchObject({ done: false, ended: true, error: '' });
  });
});
