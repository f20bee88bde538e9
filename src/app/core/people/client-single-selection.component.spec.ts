/*
 * Renders the client selection with one client and the "All clients" row, searches for text that
 * matches nobody, and taps the row that is left. The test waits for the fixture to settle after
 * setting the inputs and again after the search, since it reads the rows from the rendered page.
 */
import { TestBed } from '@angular/core/testing';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { AlertService } from '@core/feedback/alert.service';
import { ModalService } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { ClientModel } from './client.model';
import { ClientService } from './client.service';
import { ClientSingleSelectionComponent } from './client-single-selection.component';

describe('ClientSingleSelectionComponent', () => {
  it('offers "All clients" even if a search finds none', async () => {
    const dismiss = vi.fn();
    const others = [AlertService, ClientService, ModalService, ToastService];
    TestBed.configureTestingModule({
      providers: [
        { provide: IonModalToken, useValue: { dismiss } },
        ...others.map((provide) => ({ provide, useValue: {} })),
      ],
    });
    const fixture = TestBed.createComponent(ClientSingleSelectionComponent);
    const inputs = {
      clients: [new ClientModel({ id: '1', full_name: 'Ann' })],
      selectedId: '1',
      isShowSelectAll: true,
      isDismissAfterSelect: true,
    };
    for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
    await fixture.whenStable();
    const page: HTMLElement = fixture.nativeElement;
    const rows = () => [...page.querySelectorAll<HTMLElement>('.row')];
    expect(rows()).toHaveLength(2);

    const search = page.querySelector<HTMLInputElement>('input[type=search]');
    // Setting the value from code fires no event, so the input event has to be sent separately.
    if (search) search.value = 'zz';
    search?.dispatchEvent(new Event('input'));
    await fixture.whenStable();
    expect(rows().map((row) => row.textContent.trim())).toEqual(['All clients']);
    rows()[0].click();
    // The result has neither client nor clients, as isReturnClient is off and nothing was
    // reloaded.
    expect(dismiss).toHaveBeenCalledWith({ dismissed: true, selectedId: null });
  });
});
