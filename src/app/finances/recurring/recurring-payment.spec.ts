/*
 * Checks how `toRecurringPayment` turns the markup and flags sent by the service into the fields
 * of a row. Both tables lay a case's changes over the same running payment, so a case states just
 * what differs from it. The first table compares the complete set of offered actions as one text,
 * and the second compares selected fields that are parsed from the name, the term and the pause
 * texts.
 */
import { type RecurringPayment, type SentRecurringPayment, toRecurringPayment } from './recurring-payment';

/**
 * The merge with a case's changes is shallow: a case that sets `actions` replaces the whole
 * object, so it has to repeat `mode` if it still needs one.
 */
const RUNNING = {
  id: '1',
  name: '<span>Rent</span>',
  amount: '$50.00',
  status: 'edit',
  actions: { mode: 'cancel' },
};
/**
 * In front of a running payment's name, this icon marks it as failed. The tags are then stripped
 * from the name, which is why that case expects "Gold" without a span.
 */
const SIGN = '<i class="glyphicon glyphicon-exclamation-sign hand bootstrap-tooltip"></i>';
const notice = (text: string) => `<span class="text-danger">(${text})</span>`;

/** The actions offered in a row, as text. */
function allowed(row: RecurringPayment): string {
  const { isAllowEdit, isAllowDelete, isAllowCancel, isAllowPauseOption, isAllowPause, isAllowResume } = row;
  const flags = {
    isAllowEdit,
    isAllowDelete,
    isAllowCancel,
    isAllowPauseOption,
    isAllowPause,
    isAllowResume,
  };
  // The words come out in the order of `flags`, and the expected texts have to follow it.
  return Object.entries(flags)
    .filter(([, isAllowed]) => isAllowed)
    .map(([name]) => name.replace('isAllow', ''))
    .join(' ');
}

describe('toRecurringPayment', () => {
  // Edit depends on the status alone, so it remains without `actions`, while Cancel and Pause also
  // need a mode. A change link in `paused_until` offers PauseOption and withholds Resume, although
  // `is_paused` is set.
  it.each<[string, Partial<SentRecurringPayment>, string]>([
    ['running', {}, 'Edit Cancel Pause'],
    ['ended', { status: '', actions: { mode: 'delete' } }, 'Delete'],
    ['paused', { actions: { mode: 'cancel', is_paused: 1 } }, 'Edit Cancel Resume'],
    [
      'to be paused',
      { actions: { mode: 'cancel', is_paused: 0, future_pause: 1 } },
      'Edit Cancel PauseOption',
    ],
    ['without actions', { actions: undefined }, 'Edit'],
    [
      'paused, with dates that can be changed',
      {
        actions: { mode: 'cancel', is_paused: '1' },
        pause_info_params: {
          paused_until: 'paused (until 1 May <a class="change_reccuring_record">change</a>)',
        },
      },
      'Edit Cancel PauseOption',
    ],
  ])('offers the actions of a payment that is %s', (_, changes, actions) => {
    expect(allowed(toRecurringPayment({ ...RUNNING, ...changes }))).toBe(actions);
  });

  // The spaces around the `<i>` in the last case matter: once the marker and `</span>` are
  // removed, one character is cut from each end of the rest, which has to be a space and not part
  // of the tag.
  it.each<[string, Partial<SentRecurringPayment>, Partial<RecurringPayment>]>([
    [
      'a state beside the name',
      { name: 'Monthly PT<br/>active', amount: '50.00', status: '', term: '12<br> weeks' },
      {
        name: 'Monthly PT</span>',
        paymentStatus: 'active',
        nameDisplay: 'Monthly PT</span> | 50.00',
        term: '12 weeks',
      },
    ],
    [
      'a pause',
      { pause_info_params: { paused_until: ' paused (until 1 May) ' } },
      { paymentStatus: notice('until 1 May'), isPaused: true },
    ],
    [
      'a pause without an end',
      { pause_info_params: { paused_until: 'paused' } },
      { paymentStatus: '', isPaused: true },
    ],
    [
      'a pause beside a state',
      { name: 'PT<br/>active', pause_info_params: { paused_until: 'paused (until 1 May)' } },
      { paymentStatus: notice('active, until 1 May'), isPaused: true },
    ],
    [
      'an upcoming pause',
      { pause_info_params: { will_be_paused: '1 May - 8 May' } },
      {
        pause_info_params: { will_be_paused: notice('will be paused 1 May - 8 May') },
        paymentStatus: '',
        isPaused: false,
      },
    ],
    [
      'a failed payment of a membership',
      { name: `${SIGN}<span>Gold<br>linked to membership, paused</span>`, amount: null },
      { name: 'Gold', nameDisplay: 'Gold', isFailed: true, linkedText: '(linked to membership, paused)' },
    ],
    [
      'a membership whose name contains "paused"',
      { name: '<span>Unpaused<br>linked to membership</span>' },
      { linkedText: '(linked to membership)' },
    ],
    [
      'a payment whose name contains "linked to membership"',
      { name: '<span>Not linked to membership</span>' },
      { linkedText: '' },
    ],
    [
      'a membership with an upcoming pause',
      {
        name:
          '<span>Gold<br>linked to membership ' +
          '<i data-classes="alert alert-danger small-alert">will be paused</i> </span>',
      },
      {
        name: '<span>Gold</span>',
        linkedText: '(linked to membership)',
        willBePausedText: '<i style="color: red">will be paused</i>',
      },
    ],
  ])('reads %s from the texts', (_, changes, expected) => {
    // Fields that a case doesn't list are not compared, so a new field in the row doesn't break
    // these cases.
    expect(toRecurringPayment({ ...RUNNING, ...changes })).toMatchObject(expected);
  });
});
