/*
 * Checks which result `DownloadService` reports and when it saves a file, with the network, the
 * toasts and the session's token replaced. Each test starts with the token 'one'. A click on the
 * link that the service creates counts as a saved file, as the app doesn't run natively here.
 */
import { TestBed } from '@angular/core/testing';
import { Capacitor } from '@capacitor/core';
import { ToastService } from '@core/feedback/toast.service';
import { SharedDocumentModel } from '@core/people/client-document.model';
import { StorageService } from '@core/session/storage.service';
import { DownloadService, safeFileName } from './download.service';

// Separators and control characters become underscores one by one, so a colon and a backslash give
// two. A name that is then empty, one dot or two dots can't name a file, so it becomes 'file'.
it.each([
  ['Payment 7.pdf', 'Payment 7.pdf'],
  ['../../Push/Pull.pdf', '.._.._Push_Pull.pdf'],
  ['C:\\plan\n.pdf', 'C__plan_.pdf'],
  ['..', 'file'],
  [' ', 'file'],
  ['.', 'file'],
])('turns the file name %j into a safe one', (name, safe) => expect(safeFileName(name)).toBe(safe));

describe('DownloadService', () => {
  const toast = { loading: () => 'tag', hide: vi.fn(), info: vi.fn(), danger: vi.fn() };
  let token: string | null;

  beforeEach(() => {
    vi.resetAllMocks();
    token = 'one';
    vi.spyOn(console, 'error');
    vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => undefined);
    Object.assign(URL, { createObjectURL: () => 'blob:file', revokeObjectURL: () => undefined });
    TestBed.configureTestingModule({
      providers: [
        { provide: ToastService, useValue: toast },
        { provide: StorageService, useValue: { getToken: () => token } },
      ],
    });
  });

  afterEach(() => vi.unstubAllGlobals());

  it.each<[string, () => Response, told: 'info' | 'danger' | null]>([
    ['saves a file', () => reply('application/pdf'), 'info'],
    ['shows an error for a web page instead of a file', () => reply('text/html'), 'danger'],
    ['shows an error if the service refuses', () => reply('application/pdf', 401), 'danger'],
    [
      'saves nothing if another user has signed in',
      () => {
        // Runs inside `fetch`, after `download` has noted the token 'one'. The comparison
        // afterwards finds 'two', so the file is dropped without a toast.
        token = 'two';
        return reply('application/pdf');
      },
      null,
    ],
  ])('%s', async (_, answer, told) => {
    const request = vi.fn(() => Promise.resolve(answer()));
    vi.stubGlobal('fetch', request);
    const file = new SharedDocumentModel({
      public_filename: 'A.pdf',
      original_file: 'https://a.example/?t=one',
    });
    await TestBed.inject(DownloadService).download(file);
    expect(request).toHaveBeenCalledWith(file.original_file, expect.objectContaining({ cache: 'no-store' }));
    // For 'info' this expects [1, 0], for 'danger' [0, 1] and for null [0, 0], so a second or
    // wrong toast fails too.
    expect([toast.info.mock.calls.length, toast.danger.mock.calls.length]).toEqual([
      Number(told === 'info'),
      Number(told === 'danger'),
    ]);
    expect(HTMLAnchorElement.prototype.click).toHaveBeenCalledTimes(Number(told === 'info'));
    expect(console.error).not.toHaveBeenCalled();
  });

  it('refuses to download photos on an iPhone', async () => {
    const platform = vi.spyOn(Capacitor, 'getPlatform').mockReturnValue('ios');
    const request = vi.fn();
    vi.stubGlobal('fetch', request);
    await TestBed.inject(DownloadService).download(new SharedDocumentModel({ extension: 'jpg' }));
    // Photos are turned down before the loading toast appears, so nothing may reach the network.
    expect(request).not.toHaveBeenCalled();
    expect(toast.danger).toHaveBeenCalledWith('Sorry! Unable to download. Please try again later');
    platform.mockRestore();
  });
});

const reply = (type: string, status = 200) =>
  new Response('x', { status, headers: { 'Content-Type': type } });
