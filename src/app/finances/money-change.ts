/** The result of a payment or charge form. Its modal closes with the same role. */
export interface MoneyChange {
  readonly role: 'added' | 'updated' | 'delete';
  /** The payment's or charge's id. */
  readonly id: string;
}
