/** Less than one is no payment that a client can make. */
export const isEnough = (amount: number | string): boolean => Number(amount) >= 1;
