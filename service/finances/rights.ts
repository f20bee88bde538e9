import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';

/** The finances tab, with the money of the whole business. */
export const SEES_ALL_MONEY = TrainerConstants.FINANCES_PERMISSION;
/** The payments and balances of single clients. */
export const SEES_MONEY = [TrainerConstants.FINANCES_CLIENTS_PERMISSION, SEES_ALL_MONEY];
/** Adding, editing, refunding and removing payments. For charges, `SEES_MONEY` is enough. */
export const TAKES_MONEY = TrainerConstants.MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION;
