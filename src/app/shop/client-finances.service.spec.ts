/*
 * Checks which path and fields the finance requests of the signed-in client send, by running each
 * call through `sentBy` and comparing the pair.
 */
import type { Observable } from 'rxjs';
import { sentBy } from '@core/data/sent-by';
import { ClientFinancesService } from './client-finances.service';

/**
 * Arbitrary fields, to show that they are passed on unchanged.
 */
const ANY = { any: 'field' };
const PAYMENT = { amount: '12.50', payment_key: 'a' };

describe('ClientFinancesService', () => {
  // Called without arguments, the payment types request still sends its paging defaults and an
  // empty `cid`.
  it.each<[string, object, (service: ClientFinancesService) => Observable<unknown>]>([
    ['get/client_recurring_payments', ANY, (s) => s.getClientRecurringPayments(ANY)],
    ['get/client_payments_types', { offset: 0, limit: 20, cid: '' }, (s) => s.getClientPaymentTypes()],
    ['get/client_transactions', { page: 2 }, (s) => s.getClientTransactions({ page: 2 })],
    ['set/save_client_payment', PAYMENT, (s) => s.saveClientPayment(PAYMENT)],
    ['get/payment_online', {}, (s) => s.getPaymentOnline()],
    ['get/client_load_paymethods', {}, (s) => s.getPaymentMethods()],
  ])('sends %s %j', (path, fields, call) => {
    expect(sentBy(ClientFinancesService, call)).toEqual([path, fields]);
  });
});
