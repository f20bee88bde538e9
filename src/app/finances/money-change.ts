/** What a form about money hands back once it is done; nothing when it was left. Its modal closes with the same role. */
export interface MoneyChange {
  readonly role: 'added' | 'updated' | 'delete';
  /** Of the payment or the charge. */
  readonly id: string;
}
