/*
 * Uploads, replaces and deletes the photos of clients, trainers and products with one shared
 * routine. For each kind, a lookup finds the owner, checks access where needed, and returns the
 * current photo with a way to save another. Uploading and deleting both run through `replace`;
 * deleting is a replacement without a picture.
 */
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { MANAGE_TRAINERS } from '../../src/app/settings/trainer-management/rights.ts';
import { products } from '../catalogue/product-record.ts';
import { clientFor } from '../core/access.ts';
import type { Area, Code, Rights, Upload } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import { idOf } from '../core/values.ts';

/** The person or product that a photo belongs to. Only exists if the user can change it. */
interface Owner {
  readonly photo: string | null;
  readonly save: (photo: string | null) => unknown;
}

/** Photos are uploaded and deleted under the same code. */
function photoCode(
  rights: Rights,
  field: string,
  ownerOf: (context: Context, id: string | null) => Owner,
): Code {
  // The order matters. The owner is looked up first, so a refusal leaves no new file behind. The
  // old file goes last, once the record no longer points to it, so a failed save doesn't cost the
  // owner their photo.
  const replace = (context: Context, id: unknown, picture?: Uint8Array) => {
    const owner = ownerOf(context, idOf(id));
    const photo = picture ? context.service.files.addPicture(picture) : null;
    owner.save(photo);
    // `owner.photo` was read before the save, so it still names the old file.
    context.service.files.remove(owner.photo);
    return photo;
  };
  return {
    ...rights,
    // `pictureIn` runs before `replace` is entered, so a request without a picture changes nothing
    // instead of clearing the photo.
    upload: (uploads, request, context) => ({
      photo: replace(context, request[field], pictureIn(uploads)),
    }),
    delete: (request, context) => {
      replace(context, request['delete_id']);
    },
  };
}

/**
 * Only the first upload is used; further ones are ignored.
 */
function pictureIn([upload]: readonly Upload[]): Uint8Array {
  if (!upload) throw refuse("We didn't receive a picture. Please try again.");
  return upload.content;
}

const { CLIENTS_PERMISSION, SERVICES_PERMISSION } = TrainerConstants;

export const photos: Area = {
  codes: {
    client_photo: photoCode(
      { who: 'both', writers: 'both', needs: CLIENTS_PERMISSION },
      'client_id',
      (context, id) => {
        const client = clientFor(context, id);
        return {
          photo: client.photo_filename_webpath,
          save: (photo) => context.clients.change(client.id, { photo_filename_webpath: photo }),
        };
      },
    ),
    trainer_photo: photoCode({ needs: [] }, 'trainer_id', (context, id) => {
      // Without an id, users change their own photo. The code itself names no right, so the one
      // for managing trainers is demanded here, and only for somebody else's photo.
      const trainer = context.trainers.get(id ?? context.trainerId);
      if (trainer.id !== context.trainerId) context.requireRight(MANAGE_TRAINERS);
      return { photo: trainer.photo, save: (photo) => context.trainers.change(trainer.id, { photo }) };
    }),
    product_photo: photoCode({ needs: SERVICES_PERMISSION }, 'product_id', (context, id) => {
      const product = products(context).get(id);
      return { photo: product.photo, save: (photo) => products(context).change(product.id, { photo }) };
    }),
  },
};
