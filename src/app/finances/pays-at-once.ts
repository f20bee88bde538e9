/** Whether a payment of this type is there as soon as it was taken, as a card's is. Banks take days. */
export const paysAtOnce = (type: string): boolean => type === 'stripe' || type.endsWith('credit_card');
