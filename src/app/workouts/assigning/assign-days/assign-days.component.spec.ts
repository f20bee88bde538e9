import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { AssignDaysModal } from './assign-days.component';

it.each<[string, unknown, readonly string[]]>([
  ['days in any order', ['3', '1'], ['1', '3']],
  ['no list', null, []],
  ['invalid days', [1, 3, '8'], []],
])('returns the selected weekdays for %s, Monday first', async (_, assignedDays, expected) => {
  const dismiss = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: IonModalToken, useValue: { dismiss } }] });
  const fixture = TestBed.createComponent(AssignDaysModal);
  fixture.componentRef.setInput('assignedDays', assignedDays);
  await fixture.whenStable();
  const page: HTMLElement = fixture.nativeElement;
  expect(page.querySelectorAll(':checked')).toHaveLength(expected.length);
  [...page.querySelectorAll('button')].find(({ textContent }) => textContent.trim() === 'Save')?.click();
  expect(dismiss).toHaveBeenCalledWith({ assignedDays: expected });
});
