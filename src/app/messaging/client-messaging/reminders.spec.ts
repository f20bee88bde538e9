/*
 * Checks how stored hours become form values and turn back into hours. A stored "0" means the
 * default of the business, while an empty text means never.
 */
import { readReminders, toHours } from './reminders';

it("separates a client's own interval from the default of the business", () => {
  const read = readReminders({
    email_client_reminder_before_hours: '24',
    sms_client_reminder_before_hours: 0,
    email_upcoming_payment_client_reminder_before_hours: '0',
    sms_upcoming_payment_client_reminder_before_hours: '',
  });
  expect(read.email_client_reminder_before_hours).toEqual({ isOwn: true, hours: '24' });
  const never = { isOwn: true, hours: '' };
  expect(read.sms_upcoming_payment_client_reminder_before_hours).toEqual(never);
  // The SMS booking reminder was read as the default, and is replaced with never here, so it is
  // sent as '' instead of 0.
  expect(toHours({ ...read, sms_client_reminder_before_hours: never })).toEqual({
    email_client_reminder_before_hours: '24',
    email_upcoming_payment_client_reminder_before_hours: 0,
    sms_client_reminder_before_hours: '',
    sms_upcoming_payment_client_reminder_before_hours: '',
  });
});
