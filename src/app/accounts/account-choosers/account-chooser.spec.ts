/*
 * Renders the family accounts page with awkward names and checks that its rows show them
 * unchanged.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { UserService } from '@core/session/user.service';
import { NavParamsService } from '@core/utilities/nav-params.service';
import AuthenticationFamilyAccountsPage from './authentication-family-accounts.page';

describe('AccountChooser', () => {
  it('shows names as they were typed', async () => {
    const names = [
      ['Ann', "O'Brien <Annie>"],
      ['דנה', 'כהן'],
    ];
    TestBed.configureTestingModule({
      providers: [provideRouter([]), { provide: UserService, useValue: {} }],
    });
    // This has to be set before `ngOnEnter`, which copies it and would otherwise navigate back.
    TestBed.inject(NavParamsService).state = {
      familyAccounts: names.map(([first, last]) => ({ client_id: first, first, last })),
    };
    const fixture = TestBed.createComponent(AuthenticationFamilyAccountsPage);
    fixture.componentInstance.ngOnEnter();
    await fixture.whenStable();
    const rows = [...(fixture.nativeElement as HTMLElement).querySelectorAll('.row-title')];
    // If a name were inserted as HTML, "<Annie>" would become a tag and be missing from
    // `textContent`.
    expect(rows.map((row) => row.textContent)).toEqual(names.map((name) => name.join(' ')));
  });
});
