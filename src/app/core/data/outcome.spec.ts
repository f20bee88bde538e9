import { outcome } from './outcome';

describe('outcome', () => {
  const code = 'x';
  const reply = (payload: unknown, more = {}) => ({ message: code, result: { [code]: payload }, ...more });

  it.each([
    ['done by success', reply({ success: true }), 'success', true, ''],
    ['new id as success', reply({ success: '41' }), 'success', true, ''],
    ['no success', reply({}), 'success', false, ''],
    [
      'refused in the payload although there is a result',
      reply({ success: true, error: 'No' }),
      'result',
      false,
      'No',
    ],
    ['refused within its success', reply({ success: { error: 'No' } }), 'success', false, 'No'],
    ['refused in the envelope', { ...reply({ success: true }), error: 'No' }, 'success', false, 'No'],
    ['several errors', reply({ errors: ['A', 'B'] }), 'success', false, 'A<br/>B'],
    ['a deletion', { message: 'success', result: { success: true } }, 'result', true, ''],
    ['a deletion judged by success', { message: 'success', result: { success: true } }, 'success', true, ''],
    ['a deletion answered with true', { message: 'success', result: true }, 'result', true, ''],
    ['no result', { message: code }, 'result', false, ''],
  ] as const)('%s', (_, given, rule, done, error) => {
    expect(outcome(given, rule)).toMatchObject({ done, error, ended: false });
  });

  it('is neither done nor refused when the session has ended', () => {
    expect(outcome({}, 'result')).toMatchObject({ done: false, ended: true, error: '' });
    expect(outcome(null)).toMatchObject({ done: false, ended: true, error: '' });
  });
});
