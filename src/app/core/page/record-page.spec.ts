/*
 * Checks how `RecordPage` loads, saves and reloads, using a small settings page whose loads the
 * tests settle by hand. Each `read` leaves a pending promise in `answers`, and each `write` adds
 * its record to `sent`. A test starts a load, settles it by its index and awaits it before
 * comparing.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { RecordPage } from './record-page';

interface Settings {
  readonly name: string;
  readonly rate: number;
}

@Component({ template: '' })
class SettingsPage extends RecordPage<Settings> {
  readonly name = 'settings';
  protected readonly emptyRecord: Settings = { name: '', rate: 0 };
  /**
   * In the order of the calls to `read`, so that a later load can be settled before an earlier
   * one.
   */
  readonly answers: { resolve(settings: Settings): void; reject(fault: Error): void }[] = [];
  readonly sent: Settings[] = [];

  protected read(): Promise<Settings> {
    return new Promise((resolve, reject) => this.answers.push({ resolve, reject }));
  }

  protected write(record: Settings): Promise<unknown> {
    this.sent.push(record);
    // Null makes `save` stop before it goes back, so the page stays open.
    return Promise.resolve(null);
  }
}

describe('RecordPage', () => {
  let page: SettingsPage;

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideRouter([])] });
    page = TestBed.createComponent(SettingsPage).componentInstance;
  });

  it("can't be saved until it has loaded", async () => {
    const loading = page.load();
    // The load is still pending, so `save` must return without calling `write`.
    await page.save();
    page.answers[0].reject(new Error());
    await loading;
    await page.save();
    expect([page.sent, page.hasFailed()]).toEqual([[], true]);

    const again = page.load();
    page.answers[1].resolve({ name: 'GST', rate: 10 });
    await again;
    await page.save();
    expect([page.sent, page.hasFailed()]).toEqual([[{ name: 'GST', rate: 10 }], false]);
  });

  it("keeps the user's input when it reloads, and uses the latest response", async () => {
    const first = page.load();
    page.answers[0].resolve({ name: 'GST', rate: 10 });
    await first;
    page.record.update((record) => ({ ...record, rate: 11 }));
    const loads = [page.load(), page.load()];
    // Changed while both loads are pending. The user's rate 11 differs from the loaded 10, and VAT
    // from GST, so a reload must replace neither.
    page.record.update((record) => ({ ...record, name: 'VAT' }));
    page.answers[2].resolve({ name: 'Tax', rate: 12 });
    page.answers[1].resolve({ name: 'Old', rate: 9 });
    await Promise.all(loads);
    expect(page.record()).toEqual({ name: 'VAT', rate: 11 });

    const again = page.load();
    page.answers[3].resolve({ name: 'Tax', rate: 13 });
    await again;
    expect(page.record()).toEqual({ name: 'VAT', rate: 11 });
  });
});
