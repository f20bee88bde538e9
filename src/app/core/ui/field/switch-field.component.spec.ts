/*
 * Clicks a switch whose parent ignores `isOnChange`: `isOn` stays true, so the callback after the
 * next render checks the box again.
 */
import { TestBed } from '@angular/core/testing';
import { SwitchFieldComponent } from './switch-field.component';

it('a switch flips back if the page refuses the change', async () => {
  const fixture = TestBed.createComponent(SwitchFieldComponent);
  fixture.componentRef.setInput('isOn', true);
  await fixture.whenStable();
  const box = (fixture.nativeElement as HTMLElement).querySelector('input');
  box?.click();
  await fixture.whenStable();
  expect(box?.checked).toBe(true);
});
