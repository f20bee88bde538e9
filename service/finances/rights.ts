import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Context } from '../core/context.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { accountOf } from './account-of.ts';

/** The finances tab, with the money of the whole business. */
export const SEES_ALL_MONEY = TrainerConstants.FINANCES_PERMISSION;
/** The payments and balances of single clients. */
export const SEES_MONEY = [TrainerConstants.FINANCES_CLIENTS_PERMISSION, SEES_ALL_MONEY];
/** Adding, editing, refunding and removing payments. For charges, `SEES_MONEY` is enough. */
export const TAKES_MONEY = TrainerConstants.MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION;

/** Whether the signed-in client can see what is paid and owed. In a family, only the master account can. */
export const seesOwnMoney = (context: Context): boolean =>
  !clientArea(context).hide_payments && accountOf(context, context.self) === context.self;
