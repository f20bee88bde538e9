import { Injectable } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { chooseFile } from '@core/device/choose-file';

export type PhotoOrigin = 'library' | 'camera';

const SIZE = 400;
const WANTED = { quality: 30, targetWidth: SIZE, targetHeight: SIZE, correctOrientation: true };

/** The chosen file is no picture, or of a kind that this phone can't show. */
export class UnreadablePicture extends Error {}

/** The phone's pictures and its camera. In a browser the file picker stands in, which opens a phone's camera too. */
@Injectable({ providedIn: 'root' })
export class PhotoSource {
  /** Resolves to the picture as a data address, upright and small. Rejects when the user takes none. */
  async take(origin: PhotoOrigin): Promise<string> {
    return shrink(await (Capacitor.isNativePlatform() ? takeOnPhone(origin) : choosePicture(origin)));
  }
}

async function takeOnPhone(origin: PhotoOrigin): Promise<string> {
  const { Camera } = await import('@capacitor/camera');
  const photo =
    origin === 'camera'
      ? await Camera.takePhoto({ ...WANTED, saveToGallery: false })
      : (await Camera.chooseFromGallery(WANTED)).results[0];
  return photo?.webPath ?? '';
}

async function choosePicture(origin: PhotoOrigin): Promise<string> {
  const file = await chooseFile('image/*', origin === 'camera' ? 'environment' : '');
  if (!file) throw new Error('No picture was chosen');
  return URL.createObjectURL(file);
}

/** Draws the picture anew: browsers give it as it is, and the phone's own come in a format of its choice. */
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
