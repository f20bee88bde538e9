/*
 * Drives the date control through its native field and checks when a date reaches `model`. A key
 * event starts typing, during which change events are ignored, and blur then accepts or rejects
 * the field's value. Without a key event, a change counts at once, as with a date picked from the
 * calendar.
 */
import { TestBed } from '@angular/core/testing';
import { ToastService } from '@core/feedback/toast.service';
import { DateControl } from './date-control.component';

async function open() {
  const fixture = TestBed.createComponent(DateControl);
  const receive = (day: string) => {
    fixture.componentRef.setInput('model', day);
    return fixture.whenStable();
  };
  await receive('2026-12-24');
  const { model } = fixture.componentInstance;
  const field = (fixture.nativeElement as HTMLElement).querySelector('input') as HTMLInputElement;
  return { fixture, receive, model, field };
}

describe('DateControl', () => {
  it('accepts a picked date immediately, and a typed one once it is complete', async () => {
    const danger = vi.spyOn(TestBed.inject(ToastService), 'danger').mockReturnValue();
    const { model, field } = await open();
    const enter = (day: string) => {
      field.value = day;
      field.dispatchEvent(new Event('change'));
    };
    enter('2026-12-25');
    expect(model()).toBe('2026-12-25');

    field.dispatchEvent(new KeyboardEvent('keyup', { key: 'Tab' }));
    // The year 2027 passes through such values while it is typed. They neither change the model
    // nor show a message, which the single toast below confirms.
    for (const day of ['0002-01-05', '0020-01-05', '0202-01-05']) enter(day);
    expect(model()).toBe('2026-12-25');
    enter('2027-01-05');
    field.dispatchEvent(new Event('blur'));
    expect(model()).toBe('2027-01-05');

    field.dispatchEvent(new KeyboardEvent('keyup', { key: 'Tab' }));
    enter('0002-01-05');
    field.dispatchEvent(new Event('blur'));
    // No rendering is awaited here, as leaving the field writes the previous date back directly.
    expect([model(), field.value]).toEqual(['2027-01-05', '2027-01-05']);
    expect(danger).toHaveBeenCalledExactlyOnceWith('Please enter a complete date');

    field.value = '20270-01-05';
    expect(field.validity.rangeOverflow).toBe(true);

    // The first key counts too, even if the user tapped the field: after the 0 of 01, browsers briefly have no date.
    field.dispatchEvent(new KeyboardEvent('keydown', { key: '0' }));
    // Without the keydown, this empty value would be accepted and clear the model.
    enter('');
    expect(model()).toBe('2027-01-05');
  });

  it.each([
    ['keeps the date that the user is typing if another one arrives', '2026-12-28', '2026-12-28'],
    ['shows a date that arrives while the user is in the field without typing', '2026-12-24', '2027-01-14'],
  ])('%s', async (_, typed, expected) => {
    const { fixture, receive, model, field } = await open();
    field.dispatchEvent(new KeyboardEvent('keyup', { key: 'Tab' }));
    // No change event follows, so only blur can pass this value on. It does so if the value
    // differs from the day shown when typing began: 28 December is kept, while 24 December is
    // unchanged and gives way to the new date.
    field.value = typed;
    await receive('2027-01-14');
    field.dispatchEvent(new Event('blur'));
    await fixture.whenStable();
    expect([model(), field.value]).toEqual([expected, expected]);
  });
});
