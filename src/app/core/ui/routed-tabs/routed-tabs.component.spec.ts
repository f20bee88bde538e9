/*
 * Runs the tabs with a real router and follows the address and the marked tab through a series of
 * visits and taps. The steps build on the address and the tab left by earlier ones, so their order
 * matters. The last part taps a tab that looks for its own page, with the outcome set by the test.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { NavService } from '@core/utilities/nav.service';
import { RoutedTabsComponent } from './routed-tabs.component';

@Component({ template: '' })
class Child {}

describe('RoutedTabsComponent', () => {
  it('marks the tab in the address, or opens another if it is hidden or missing', async () => {
    vi.stubGlobal(
      'ResizeObserver',
      vi.fn(
        class {
          observe = vi.fn();
          disconnect = vi.fn();
        },
      ),
    );
    TestBed.configureTestingModule({
      providers: [
        provideRouter([{ path: '**', component: Child }]),
        {
          provide: NavService,
          // Goes through the real router, as the component takes the address from its navigations.
          // `router` is declared further down, which works because this arrow function isn't
          // called until later.
          useFactory: () => ({ navigateRoot: (url: string) => router().navigateByUrl(url) }),
        },
      ],
    });
    const router = () => TestBed.inject(Router);
    const find = vi.fn<(router: Router) => Promise<unknown>>();
    const fixture = TestBed.createComponent(RoutedTabsComponent);
    fixture.componentRef.setInput('home', '/tabs/dashboard');
    fixture.componentRef.setInput('tabs', [
      { key: 'upcoming', title: 'Upcoming' },
      { key: 'past', title: 'Past' },
      { key: 'summary', title: 'Summary', isShown: false },
      { key: 'chart', title: '' },
      { key: 'either', title: 'Either', open: () => find(router()) },
    ]);
    const chosen = () => fixture.nativeElement.querySelector('[aria-selected="true"]')?.textContent.trim();
    const visit = async (url: string) => {
      await router().navigateByUrl(url);
      await fixture.whenStable();
      return [router().url, chosen()];
    };
    expect(await visit('/tabs/dashboard/summary')).toEqual(['/tabs/dashboard/upcoming', 'Upcoming']);
    expect(await visit('/tabs/dashboard/past?day=1')).toEqual(['/tabs/dashboard/past?day=1', 'Past']);
    expect(await visit('/tabs/clients')).toEqual(['/tabs/clients', 'Past']);
    // Without a tab in the address, the last marked one is opened: Past, not the first tab.
    expect(await visit('/tabs/dashboard')).toEqual(['/tabs/dashboard/past', 'Past']);
    // Starts with the same letters as the home address, but no slash follows them, so it counts as
    // another page and isn't redirected.
    expect(await visit('/tabs/dashboards')).toEqual(['/tabs/dashboards', 'Past']);
    // A tab without a title is still valid, so there is no redirect, but none of the visible tabs
    // is marked.
    expect(await visit('/tabs/dashboard/chart')).toEqual(['/tabs/dashboard/chart', undefined]);

    // If a tab that looks for its own page finds none, the previous tab is marked again.
    await visit('/tabs/dashboard/past');
    let endSearch: ((page: null) => void) | undefined;
    // Keeps the search pending, so that the mark on Either can be seen before the search ends.
    find.mockReturnValueOnce(new Promise((done) => (endSearch = done)));
    const tap = () => {
      const tab = fixture.nativeElement.querySelector('[role=tab]:last-child') as HTMLElement;
      tab.scrollIntoView = vi.fn();
      tab.click();
    };
    tap();
    await vi.waitFor(() => expect(chosen()).toBe('Either'));
    endSearch?.(null);
    await vi.waitFor(() => expect(chosen()).toBe('Past'));
    // The same if it finishes before anything is drawn.
    for (const times of [2, 3]) {
      find.mockResolvedValueOnce(null);
      tap();
      await fixture.whenStable();
      // The pending search above was call 1, so these two taps bring the count to 2 and then 3.
      expect([chosen(), find.mock.calls.length]).toEqual(['Past', times]);
    }
    find.mockImplementation((to) => to.navigateByUrl('/tabs/dashboard/either'));
    tap();
    await vi.waitFor(() => expect([chosen(), router().url]).toEqual(['Either', '/tabs/dashboard/either']));
  });
});
