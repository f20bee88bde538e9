import { computed, inject } from '@angular/core';
import { OneRecord } from '@core/data/one-record';
import { lastValueFrom } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import { toBoolean } from '@core/records/base-model-helpers';
import { ClientMessagingService } from './client-messaging.service';

interface MessagingData {
  readonly empty_sms_balance?: unknown;
}

/** Whether the business has no SMS credits left. False until loaded, as the service checks the credits anyway. */
export function injectSmsBalance(idOf: () => string) {
  const requests = inject(ClientMessagingService);
  const balance = new OneRecord('SMS credits', async () =>
    payloadOf<MessagingData>(await lastValueFrom(requests.getMessagingData(idOf()))),
  );
  const isEmpty = computed(() => toBoolean(balance.record()?.empty_sms_balance));
  return { load: balance.load, isEmpty };
}
