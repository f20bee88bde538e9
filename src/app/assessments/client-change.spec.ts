/*
 * Checks that saving a birthday sends the email address and gender from a fresh read of the
 * client, not those of the copy that was opened earlier.
 */
import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';
import { ClientModel } from '@core/people/client.model';
import { ClientService } from '@core/people/client.service';
import { ClientChange } from './client-change';

it("keeps an email address and gender that were changed since the client's record was loaded", async () => {
  const clients = TestBed.inject(ClientService);
  const latest = { id: '1', email: 'new@example.com', gender: 'Female' };
  vi.spyOn(clients, 'hapiGet').mockReturnValue(
    of({ message: 'client_info', result: { client_info: latest } }),
  );
  vi.spyOn(clients, 'updateInStorage').mockResolvedValue();
  // The test only looks at the request, so the reply has no new_client.
  const save = vi.spyOn(clients, 'save').mockReturnValue(of({ message: 'client', result: {} }));
  // Both values differ from the latest record, so sending either of them would fail the test.
  const opened = new ClientModel({ id: '1', email: 'old@example.com', gender: 'Not known' });
  await TestBed.inject(ClientChange).save(opened, { birthday_year: '1990' }, {});
  expect(save).toHaveBeenCalledWith({
    cid: '1',
    email: 'new@example.com',
    gender: 'Female',
    birthday_year: '1990',
  });
});
