import { Injectable, inject } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { MessageConstants } from '@core/constants/message.constants';
import { ToastService } from '@core/feedback/toast.service';
import { SharedDocumentModel } from '@core/people/client-document.model';
import { StorageService } from '@core/session/storage.service';

const TIMEOUT = 120_000;
/** How long to keep the file available for the browser to save, in milliseconds. */
const KEPT_FOR = 60_000;

/** Makes a typed file name safe, so that it can't lead to another folder. */
export function safeFileName(name = ''): string {
  const safe = name.replace(/[/\\:\0-\x1f\x7f]/g, '_').trim();
  return /^\.{0,2}$/.test(safe) ? 'file' : safe;
}

/**
 * Downloads files and PDFs to the phone or computer. File URLs can contain the session's token, so the app
 * loads them itself instead of passing them to another app or window.
 */
@Injectable({ providedIn: 'root' })
export class DownloadService {
  readonly #storage = inject(StorageService);
  readonly #toast = inject(ToastService);

  /** Resolves after the user has been told the result. With `isViewAfter`, the file opens on a phone. */
  async download(file: SharedDocumentModel, isViewAfter = false): Promise<void> {
    const isPhoto = SharedDocumentModel.PHOTO_TYPE.includes(file.extension ?? '');
    // iPhones keep photos in the photo library, not among the files.
    if (isPhoto && Capacitor.getPlatform() === 'ios')
      return this.#toast.danger('Sorry! Unable to download. Please try again later');
    const token = this.#storage.getToken();
    const tag = this.#toast.loading('Downloading...');
    let content: Blob;
    try {
      content = await fetchFile(file.original_file ?? '');
    } catch {
      if (token === this.#storage.getToken()) this.#toast.danger(MessageConstants.CLIENT_ERROR_MESSAGE);
      return;
    } finally {
      this.#toast.hide(tag);
    }
    // If another user has signed in, they must not receive the file.
    if (token !== this.#storage.getToken()) return;
    await this.#keep(content, safeFileName(file.public_filename), isViewAfter);
  }

  async #keep(content: Blob, name: string, isViewAfter: boolean): Promise<void> {
    if (!Capacitor.isNativePlatform()) {
      saveFromBrowser(content, name);
      return this.#toast.info('File download completed');
    }
    let path: string;
    try {
      path = await saveOnPhone(content, name, isViewAfter);
    } catch {
      return this.#toast.danger(MessageConstants.CLIENT_ERROR_MESSAGE);
    }
    try {
      if (isViewAfter) await openOnPhone(path, name);
      this.#toast.info('File download completed');
    } catch {
      this.#toast.danger('You do not have an application to open this file format');
    }
  }
}

async function fetchFile(address: string): Promise<Blob> {
  const reply = await fetch(address, {
    cache: 'no-store',
    referrerPolicy: 'no-referrer',
    signal: AbortSignal.timeout(TIMEOUT),
  });
  const type = reply.headers.get('Content-Type') ?? '';
  // A web page or JSON instead of the file is an error message.
  if (!reply.ok || /html|json/.test(type)) throw new Error('No file');
  return reply.blob();
}

function saveFromBrowser(content: Blob, name: string): void {
  const href = URL.createObjectURL(content);
  Object.assign(document.createElement('a'), { href, download: name }).click();
  setTimeout(() => URL.revokeObjectURL(href), KEPT_FOR);
}

/** Files that are only viewed go into the cache folder, which the phone clears automatically. */
async function saveOnPhone(content: Blob, path: string, isForNow: boolean): Promise<string> {
  const { Directory, Filesystem } = await import('@capacitor/filesystem');
  const directory = isForNow ? Directory.Cache : Directory.Documents;
  const { uri } = await Filesystem.writeFile({ path, directory, data: await toBase64(content) });
  return uri;
}

async function openOnPhone(filePath: string, name: string): Promise<void> {
  const { FileOpener } = await import('@capacitor-community/file-opener');
  const extension = name.split('.').at(-1)?.toLowerCase() ?? '';
  const types = SharedDocumentModel.MIME_TYPES;
  const contentType = Object.hasOwn(types, extension) ? types[extension] : undefined;
  await FileOpener.open({ filePath, contentType });
}

function toBase64(content: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).split(',')[1] ?? '');
    reader.onerror = () => reject(new Error('Unreadable file'));
    reader.readAsDataURL(content);
  });
}
