/*
 * Tests the photo menu, uploads and removals of `FileService` with a fake HTTP backend. The menu,
 * the camera, the confirmation and the toasts are fakes too: `choice` decides which menu entry is
 * pressed, and `offered` records the visible ones. A typical test calls `pick` to start an action,
 * checks what the page was told, and then calls `answer` to complete the request. `onChange`
 * stands for the page, and its calls show which photo it displays and whether that is saved.
 */
import {
  HttpTestingController,
  type TestRequest,
  provideHttpClientTesting,
} from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { NavController } from '@ionic/angular/nav-controller';
import { ImageUploadActions } from '@core/constants/image-upload-actions';
import { AlertService } from '@core/feedback/alert.service';
import { ToastService } from '@core/feedback/toast.service';
import { setClock } from '@core/records/clock';
import { StorageService } from '@core/session/storage.service';
import { UserModel } from '@core/session/user.model';
import { StateService } from '@core/state/state.service';
import type { MenuAction } from '@core/ui/action-menu/action-menu.component';
import { ActionMenuService } from '@core/ui/action-menu/action-menu.service';
import { FileService, type ImageUploadAction } from './file.service';
import { PhotoSource, UnreadablePicture } from './photo-source';

const {
  SET_CLIENT_PROFILE_AVATAR,
  SET_CLIENT_MANAGEMENT_AVATAR,
  SET_TRAINER_PROFILE_AVATAR,
  SET_PRODUCT_PHOTO,
} = ImageUploadActions;
/**
 * A data URL whose content is the text "picture", so that the uploaded file can be read back and
 * compared.
 */
const PICTURE = `data:image/png;base64,${btoa('picture')}`;
/**
 * Waits 20 ms of real time, in which pending promises can run on to the next request or to the
 * end.
 */
const turn = () => new Promise((resolve) => setTimeout(resolve, 20));

describe('FileService', () => {
  const toast = { danger: vi.fn(), info: vi.fn() };
  const photos = { take: vi.fn() };
  const alert = { ask: vi.fn() };
  const onChange = vi.fn();
  let choice = 'Photo Library';
  let offered: string[] = [];
  let files: FileService;
  let http: HttpTestingController;
  let state: StateService;

  const menu = {
    // An entry without `isShown` counts as visible. The chosen entry is looked up among all
    // actions, and its action is awaited, as the menu's promise covers the work that follows.
    open: async (_: string, actions: readonly MenuAction[]) => {
      offered = actions.filter(({ isShown }) => isShown !== false).map(({ text }) => text);
      await actions.find(({ text }) => text === choice)?.act();
    },
  };

  beforeEach(() => {
    localStorage.clear();
    // This also removes the return values of the mocks, so the defaults have to be set again after
    // it.
    vi.resetAllMocks();
    photos.take.mockResolvedValue(PICTURE);
    alert.ask.mockResolvedValue('yes');
    choice = 'Photo Library';
    TestBed.configureTestingModule({
      providers: [
        provideRouter([]),
        provideHttpClientTesting(),
        { provide: NavController, useValue: { navigateRoot: async () => true } },
        { provide: ToastService, useValue: toast },
        { provide: AlertService, useValue: alert },
        { provide: ActionMenuService, useValue: menu },
        { provide: PhotoSource, useValue: photos },
      ],
    });
    const storage = TestBed.inject(StorageService);
    storage.setToken('secret');
    // Three different ids, so that a request shows which one the service used: '7' for the user,
    // '8' for the account owner as a trainer, and '9' for the user as a trainer.
    storage.setUser(new UserModel({ id: '7', account_owner_trainer_id: '8', trainer_id: '9' }));
    state = TestBed.inject(StateService);
    files = TestBed.inject(FileService);
    http = TestBed.inject(HttpTestingController);
  });

  afterEach(() => {
    // Ends the fixed time that the upload test sets, so that it doesn't carry over.
    setClock();
    // Fails a test that has left a request unanswered.
    http.verify();
  });

  async function pick(action: ImageUploadAction, id?: string, isUnsaved = false): Promise<void> {
    // Not awaited, because the promise may settle only after the reply, which the test gives later
    // through `answer`.
    void files.openAvatarActionSheet('before.png', action, onChange, id, isUnsaved);
    await turn();
  }

  /** Answers the open request and returns it. */
  async function answer(body: object, status = 200): Promise<TestRequest> {
    // Matches whatever request is open, and fails unless there is exactly one.
    const request = http.expectOne(() => true);
    request.flush(body, { status, statusText: 'x' });
    await turn();
    return request;
  }

  it('offers to remove a photo only if there is one', async () => {
    choice = 'Cancel';
    await pick(SET_PRODUCT_PHOTO, '5');
    expect(offered).toEqual(['Photo Library', 'Take Photo', 'Remove', 'Cancel']);
    // An empty string counts as no photo, so "Remove" is hidden.
    await files.openAvatarActionSheet('', SET_PRODUCT_PHOTO, onChange, '5');
    expect(offered).toEqual(['Photo Library', 'Take Photo', 'Cancel']);
  });

  // Each row has the action, the id passed in, the request code and the owner field expected in
  // the form. Without an id, a trainer's photo falls back to the account owner '8', while the
  // client's own photo sends no owner.
  it.each<[ImageUploadAction, string | undefined, string, Record<string, string>]>([
    [SET_CLIENT_PROFILE_AVATAR, undefined, 'client_photo', {}],
    [SET_TRAINER_PROFILE_AVATAR, undefined, 'trainer_photo', { trainer_id: '8' }],
    [SET_TRAINER_PROFILE_AVATAR, '5', 'trainer_photo', { trainer_id: '5' }],
    [SET_CLIENT_MANAGEMENT_AVATAR, '5', 'client_photo', { client_id: '5' }],
    [SET_PRODUCT_PHOTO, '5', 'product_photo', { product_id: '5' }],
  ])('uploads %s of %s as %s', async (action, id, code, owner) => {
    // Fixes the file name: the minutes give "202403050930" and the seconds "15", with the control
    // character U+001D between them.
    setClock('2024-03-05 09:30:15');
    await pick(action, id);
    // The page shows the chosen picture before the reply arrives, marked as not saved.
    expect(onChange.mock.calls).toEqual([[PICTURE, false]]);
    expect(state.globalState.isLoadingScreen()).toBe(true);
    // The reply has both a photo and an error, and the photo decides: the upload counts as
    // successful.
    const { request } = await answer({
      message: code,
      result: { [code]: { photo: 'https://x/1.png', error: 'ignored' } },
    });

    expect(new URL(request.urlWithParams).pathname).toBe(`/hapi/data/set/${code}/`);
    // The token belongs in the form, not in the address.
    expect(request.urlWithParams).not.toContain('secret');
    // Takes the file out, so that the remaining fields can be compared exactly and an unexpected
    // one fails the test.
    const { photo, ...fields } = Object.fromEntries(request.body as FormData) as { photo: File };
    expect(fields).toEqual({ token: 'secret', ...owner });
    expect([photo.name, photo.type]).toEqual(['202403050930\u001d15.png', 'image/png']);
    expect(await photo.text()).toBe('picture');
    expect(onChange).toHaveBeenLastCalledWith('https://x/1.png', true);
    expect(toast.info).toHaveBeenCalledWith('Photo uploaded successfully');
    expect(state.globalState.isLoadingScreen()).toBe(false);
  });

  // Status 0 stands for a transfer that breaks off without a reply, which the test raises as an
  // error event.
  it.each<[string, object, number, string]>([
    ['a broken transfer', {}, 0, 'Photo upload failed'],
    ['a server error', {}, 500, 'Photo upload failed'],
    ['no photo in the reply', { message: 'product_photo', result: {} }, 200, 'Unable to process image'],
    ['a refusal', { error: 'x', result: { product_photo: { error: 'Too dark' } } }, 200, 'Too dark'],
    ['an ended session', {}, 401, 'Login session has expired. Please log in again.'],
  ])('tells the page and the user about %s', async (_, body, status, text) => {
    const callBack = vi.fn();
    void files.uploadImage({
      fileUri: PICTURE,
      action: SET_PRODUCT_PHOTO,
      clientId: '5',
      triggerAvatarChange: onChange,
      callBack,
    });
    if (status) await answer(body, status);
    else http.expectOne(() => true).error(new ProgressEvent('error'));
    await turn();
    // The callback runs exactly once, even when the request throws inside the service.
    expect(callBack.mock.calls).toEqual([[false]]);
    // For status 401 the service adds no message of its own, so the one about the session stays
    // the last.
    expect(toast.danger).toHaveBeenLastCalledWith(text);
    // `uploadImage` doesn't bring back an earlier photo; only the menu's path does that.
    expect(onChange).not.toHaveBeenCalled();
  });

  it('shows the previous photo again if the upload fails', async () => {
    await pick(SET_PRODUCT_PHOTO, '5');
    await answer({}, 500);
    // The new picture appears first, and the failed upload then brings back the photo that the
    // menu was opened with.
    expect(onChange.mock.calls).toEqual([
      [PICTURE, false],
      ['before.png', false],
    ]);
  });

  it("uploads nothing for an owner that isn't saved yet", async () => {
    // For each action, a photo is taken and then removed, and the page is told of both as unsaved
    // changes.
    for (const action of [SET_PRODUCT_PHOTO, SET_TRAINER_PROFILE_AVATAR] as const) {
      choice = 'Take Photo';
      await pick(action, undefined, true);
      expect(onChange).toHaveBeenLastCalledWith(PICTURE, false);
      choice = 'Remove';
      await pick(action, undefined, true);
      expect(onChange).toHaveBeenLastCalledWith(undefined, false);
    }
    // Not marked as unsaved, but a client's photo without an id has no owner, so the confirmed
    // removal ends before a request.
    await pick(SET_CLIENT_MANAGEMENT_AVATAR);
    http.expectNone(() => true);
  });

  // The second value is the number of error messages: none when the user cancels, one for a
  // picture that can't be read.
  it.each([
    [new Error('User cancelled'), 0],
    [new UnreadablePicture(), 1],
  ])('keeps the photo after %s', async (error, toasts) => {
    // The service logs both errors, so the warning is silenced for the test.
    const log = vi.spyOn(console, 'warn').mockReturnValue();
    photos.take.mockRejectedValue(error);
    await pick(SET_PRODUCT_PHOTO, '5');
    expect(onChange).not.toHaveBeenCalled();
    expect(toast.danger).toHaveBeenCalledTimes(toasts);
    expect(state.globalState.isLoadingScreen()).toBe(false);
    log.mockRestore();
  });

  // The last column is the id to delete. Without one passed in, it is the user's own '7' for a
  // client and the account owner's '8', ahead of '9', for a trainer.
  it.each<[ImageUploadAction, string | undefined, string, string]>([
    [SET_CLIENT_PROFILE_AVATAR, undefined, 'client_photo', '7'],
    [SET_TRAINER_PROFILE_AVATAR, undefined, 'trainer_photo', '8'],
    [SET_TRAINER_PROFILE_AVATAR, '5', 'trainer_photo', '5'],
    [SET_CLIENT_MANAGEMENT_AVATAR, '5', 'client_photo', '5'],
    [SET_PRODUCT_PHOTO, '5', 'product_photo', '5'],
  ])('removes %s of %s as %s', async (action, id, code, deleted) => {
    choice = 'Remove';
    await pick(action, id);
    const { request } = await answer({ message: 'success', result: { success: true } });
    expect(new URL(request.url).pathname).toBe(`/hapi/data/delete/${code}/`);
    // Unlike the upload's form, this body is JSON text, with the owner's id in `delete_id`.
    expect(JSON.parse(request.body as string)).toEqual({ token: 'secret', delete_id: deleted });
    // There is a single call because the photo disappears only after the service has confirmed the
    // removal, not in advance as with a new picture.
    expect(onChange.mock.calls).toEqual([[undefined, true]]);
    expect(toast.info).toHaveBeenCalledWith('Photo has been removed');
  });

  it('keeps the photo if its removal is refused or cancelled', async () => {
    choice = 'Remove';
    await pick(SET_PRODUCT_PHOTO, '5');
    await answer({ message: 'product_photo', result: { product_photo: { error: 'No right' } } });
    // The user sees the fixed text, not the "No right" from the reply.
    expect(toast.danger).toHaveBeenCalledWith('Photo cannot be removed');
    // An answer other than 'yes' cancels, and no request is sent.
    alert.ask.mockResolvedValue('closed');
    await pick(SET_PRODUCT_PHOTO, '5');
    http.expectNone(() => true);
    // Covers both attempts: neither the refused removal nor the cancelled one changes the page.
    expect(onChange).not.toHaveBeenCalled();
  });
});
