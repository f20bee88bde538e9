/** Whether payments of this type arrive at once, as from a card. Banks take days. */
export const isInstantPayment = (type: string): boolean => type === 'stripe' || type.endsWith('credit_card');
