import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';

/** The finances tab: money of the whole business. */
export const SEES_ALL_MONEY = TrainerConstants.FINANCES_PERMISSION;
/** What single clients have paid and owe. */
export const SEES_MONEY = [TrainerConstants.FINANCES_CLIENTS_PERMISSION, SEES_ALL_MONEY];
/** Taking payments, changing, refunding and removing them; charges take no more than `SEES_MONEY`. */
export const TAKES_MONEY = TrainerConstants.MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION;
