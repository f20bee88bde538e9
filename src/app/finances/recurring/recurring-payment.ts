import { isTrue } from '@core/records/numbers';
import { FAILED_MARKER, LINKED_MARKER, PAUSED_MARKER, WILL_BE_PAUSED_MARKER } from './recurring-markers';

/** One period of a recurring payment. Times are in seconds. */
export interface RecurringPaymentPeriod {
  readonly id: string;
  readonly from: number;
  readonly to: number;
  readonly payment_amount: number;
  readonly failed?: boolean | number;
  readonly paid?: boolean | number;
  readonly pending?: boolean | number;
  readonly completed?: boolean | number;
  readonly deleted?: boolean | number;
  readonly is_paused_period?: boolean | number;
  readonly can_be_repriced?: boolean | number;
}

/** A recurring payment as the service sends it. Its status has to be parsed from markup. */
export interface SentRecurringPayment {
  readonly id: string;
  readonly name: string;
  readonly date?: string;
  readonly amount?: string | null;
  readonly term?: string | null;
  readonly category_id?: string | null;
  /** "edit" while it is running, empty once it has ended. */
  readonly status?: string | null;
  readonly actions?: {
    readonly mode?: string | null;
    readonly is_paused?: unknown;
    readonly future_pause?: unknown;
    readonly is_active?: unknown;
    readonly is_deleted?: boolean;
    readonly is_canceled?: boolean;
  } | null;
  readonly pause_info_params?: {
    readonly paused_until?: string | null;
    readonly will_be_paused?: string | null;
    readonly modal_already_paused?: string | null;
  } | null;
  readonly recurring_payments_list?: Readonly<Record<string, RecurringPaymentPeriod>>;
}

/** A row in the list of recurring payments. `name` and the texts made from it are markup. */
export interface RecurringPayment extends SentRecurringPayment {
  readonly nameDisplay: string;
  readonly paymentStatus: string;
  /** Set when the payment belongs to a membership, which then has to be cancelled instead. */
  readonly linkedText: string;
  readonly willBePausedText: string;
  readonly isFailed: boolean;
  readonly isPaused: boolean;
  readonly isAllowEdit: boolean;
  readonly isAllowDelete: boolean;
  readonly isAllowCancel: boolean;
  readonly isAllowPauseOption: boolean;
  readonly isAllowPause: boolean;
  readonly isAllowResume: boolean;
}

const CHANGE_LINK = '<a class="change_reccuring_record"';

export function toRecurringPayment(sent: SentRecurringPayment): RecurringPayment {
  const isRunning = Boolean(sent.status);
  const { mode, future_pause } = sent.actions ?? {};
  const is_paused = isTrue(sent.actions?.is_paused);
  const [is_deleted, is_canceled] = [mode === 'delete', mode === 'cancel'];
  const pause = readPause(sent);
  const fullName = cutName(sent.name);
  const isFailed = isRunning && fullName.includes(FAILED_MARKER);
  const name = isFailed ? fullName.replace(/<[^>]*>/g, '') : fullName;
  const { will_be_paused } = sent.pause_info_params ?? {};
  return {
    ...sent,
    name,
    nameDisplay: sent.amount ? `${name} | ${sent.amount}` : name,
    actions: sent.actions && { ...sent.actions, is_paused, is_deleted, is_canceled },
    term: sent.term?.replace('<br>', ''),
    pause_info_params: {
      ...sent.pause_info_params,
      will_be_paused: will_be_paused && toNotice(`${WILL_BE_PAUSED_MARKER} ${will_be_paused}`),
    },
    ...readLink(sent),
    paymentStatus: pause.text,
    isFailed,
    isPaused: pause.isPaused,
    isAllowEdit: sent.status === 'edit',
    isAllowDelete: !isRunning && is_deleted,
    isAllowCancel: isRunning && is_canceled,
    isAllowPauseOption: (isRunning && Boolean(future_pause)) || pause.canChange,
    isAllowPause: isRunning && !future_pause && Boolean(mode) && !is_paused,
    isAllowResume: isRunning && is_paused && !pause.canChange,
  };
}

function toNotice(text: string): string {
  return `<span class="text-danger">(${text})</span>`;
}

/** The name without the status, which follows the first line break. */
function cutName(name: string): string {
  const lineBreak = ['<br>', '<br/>'].find((mark) => name.includes(mark));
  return lineBreak ? `${name.split(lineBreak)[0]}</span>` : name;
}

function readLink({
  status,
  name,
}: SentRecurringPayment): Pick<RecurringPayment, 'linkedText' | 'willBePausedText'> {
  // Skip the membership's name, which may contain the same words.
  const link = name.split('<br>')[1] ?? '';
  if (!status || !link.includes(LINKED_MARKER)) return { linkedText: '', willBePausedText: '' };
  const isUpcoming = link.includes(WILL_BE_PAUSED_MARKER);
  const isPaused = link.includes(PAUSED_MARKER) && !isUpcoming;
  const notice = link
    .replace('hide', '')
    .replace('</span>', '')
    .replace(LINKED_MARKER, '')
    .slice(1, -1)
    .replace('data-classes="alert alert-danger small-alert"', 'style="color: red"');
  return {
    linkedText: `(${LINKED_MARKER}${isPaused ? ', paused' : ''})`,
    willBePausedText: isUpcoming ? notice : '',
  };
}

/** The status from the name, and the end of the pause if there is one. */
function readPause({ name, pause_info_params }: SentRecurringPayment) {
  const status = name.split('<br/>')[1] ?? '';
  const pausedUntil = pause_info_params?.paused_until?.trim() ?? '';
  if (!pausedUntil.includes(PAUSED_MARKER)) return { text: status, isPaused: false, canChange: false };
  const [pause, link] = pausedUntil.split(CHANGE_LINK);
  const until = pause.replace(PAUSED_MARKER, '').replace(/[()]/g, '').trim();
  const text = [status, until].filter(Boolean).join(', ');
  return { text: text && toNotice(text), isPaused: true, canChange: link !== undefined };
}
