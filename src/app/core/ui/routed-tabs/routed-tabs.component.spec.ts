import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { NavService } from '@core/utilities/nav.service';
import { RoutedTabsComponent } from './routed-tabs.component';

@Component({ template: '' })
class Child {}

describe('RoutedTabsComponent', () => {
  it('marks the tab of the address, and leads away from one that is hidden or missing', async () => {
    TestBed.configureTestingModule({
      providers: [
        provideRouter([{ path: '**', component: Child }]),
        {
          provide: NavService,
          useFactory: () => ({ navigateRoot: (url: string) => router().navigateByUrl(url) }),
        },
      ],
    });
    const router = () => TestBed.inject(Router);
    const fixture = TestBed.createComponent(RoutedTabsComponent);
    fixture.componentRef.setInput('home', '/tabs/dashboard');
    fixture.componentRef.setInput('tabs', [
      { key: 'upcoming', title: 'Upcoming' },
      { key: 'past', title: 'Past' },
      { key: 'summary', title: 'Summary', isShown: false },
    ]);
    const visit = async (url: string) => {
      await router().navigateByUrl(url);
      await fixture.whenStable();
      const chosen = fixture.nativeElement.querySelector('[aria-selected="true"]')?.textContent.trim();
      return [router().url, chosen];
    };
    expect(await visit('/tabs/dashboard/summary')).toEqual(['/tabs/dashboard/upcoming', 'Upcoming']);
    expect(await visit('/tabs/dashboard/past?day=1')).toEqual(['/tabs/dashboard/past?day=1', 'Past']);
    expect(await visit('/tabs/clients')).toEqual(['/tabs/clients', 'Past']);
    expect(await visit('/tabs/dashboard')).toEqual(['/tabs/dashboard/past', 'Past']);
    expect(await visit('/tabs/dashboards')).toEqual(['/tabs/dashboards', 'Past']);
  });
});
