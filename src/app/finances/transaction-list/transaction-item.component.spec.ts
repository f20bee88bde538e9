import { TestBed } from '@angular/core/testing';
import { BusinessService } from '@core/people/business.service';
import { TransactionModel } from '../transaction.model';
import { TransactionItemComponent } from './transaction-item.component';

it('shows in plain words, and in orange, that a bank is still to be asked', async () => {
  const business = { isIncludeGocardless: () => true };
  TestBed.configureTestingModule({ providers: [{ provide: BusinessService, useValue: business }] });
  const fixture = TestBed.createComponent(TransactionItemComponent);
  const transaction = new TransactionModel({ is_payment: true, status: 'Pending to sent' });
  fixture.componentRef.setInput('transaction', transaction);
  fixture.componentRef.setInput('showStatus', true);
  await fixture.whenStable();
  const badge = (fixture.nativeElement as HTMLElement).querySelector('.badge.orange');
  expect(badge?.textContent).toBe('Pending to be sent');
});
