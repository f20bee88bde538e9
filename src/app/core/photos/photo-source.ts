import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { chooseFile } from '@core/device/choose-file';

export type PhotoOrigin = 'library' | 'camera';

const SIZE = 400;
const OPTIONS = { quality: 30, targetWidth: SIZE, targetHeight: SIZE, correctOrientation: true };

/** The file isn't a picture, or this phone can't show its format. */
export class UnreadablePicture extends Error {}

/**
 * Gets a picture from the phone's library or camera. In a browser, it opens a file chooser, which also offers the
 * camera on phones.
 */
@Injectable({ providedIn: 'root' })
export class PhotoSource {
  /** Resolves to a small, upright picture as a data URL. Rejects if the user cancels. */
  async take(origin: PhotoOrigin): Promise<string> {
    return shrink(await (Capacitor.isNativePlatform() ? takeOnPhone(origin) : choosePicture(origin)));
  }
}

async function takeOnPhone(origin: PhotoOrigin): Promise<string> {
  const { Camera } = await import('@capacitor/camera');
  const photo =
    origin === 'camera'
      ? await Camera.takePhoto({ ...OPTIONS, saveToGallery: false })
      : (await Camera.chooseFromGallery(OPTIONS)).results[0];
  return photo?.webPath ?? '';
}

async function choosePicture(origin: PhotoOrigin): Promise<string> {
  const file = await chooseFile('image/*', origin === 'camera' ? 'environment' : '');
  if (!file) throw new Error('No picture was chosen');
  return URL.createObjectURL(file);
}

/** Converts a picture to a small PNG, as browsers return the original file and phones choose the format. */
async function shrink(address: string): Promise<string> {
  const image = new Image();
  image.src = address;
  try {
    await image.decode();
  } catch (error) {
    throw new UnreadablePicture('The picture cannot be read', { cause: error });
  } finally {
    URL.revokeObjectURL(address);
  }
  const scale = Math.min(1, SIZE / Math.max(image.naturalWidth, image.naturalHeight));
  const canvas = document.createElement('canvas');
  canvas.width = Math.round(image.naturalWidth * scale);
  canvas.height = Math.round(image.naturalHeight * scale);
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/png');
}
