/** Types of photos that can be uploaded. */
export class ImageUploadActions {
  static readonly SET_CLIENT_PROFILE_AVATAR = 'client_profile_avatar';
  static readonly SET_TRAINER_PROFILE_AVATAR = 'trainer_profile_avatar';
  static readonly SET_CLIENT_MANAGEMENT_AVATAR = 'client_management_avatar';
  static readonly SET_PRODUCT_PHOTO = 'product_photo';
}
