/** Clients can't pay less than 1.00. */
export const isPayable = (amount: number | string): boolean => Number(amount) >= 1;
