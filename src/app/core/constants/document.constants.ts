/**
 * Describes which files can be uploaded as documents and how far a picture can be turned.
 * Extensions sort a file into photos or documents, ACCESS_TYPE and SIZE_LIMIT bound the upload,
 * and MIME_TYPES leads from an extension to its media type. The lists are written out separately,
 * so a new kind of file needs an entry in several of them.
 */
export class DocumentConstants {
  static readonly API_REQUEST = 'shared_documents';

  /**
   * Lower case and without a dot, so the extension of IMG_1.JPG has to become 'jpg' before it can
   * match. The 'bmp' of MIME_TYPES is absent here, and its media type is absent from ACCESS_TYPE.
   */
  static readonly PHOTO_TYPE: readonly string[] = ['jpg', 'jpeg', 'png', 'gif'];
  static readonly DOCUMENT_TYPE: readonly string[] = [
    'doc',
    'docx',
    'ppt',
    'pptx',
    'pps',
    'ppsx',
    'odt',
    'xls',
    'xlsx',
    'txt',
    'rtf',
    'pdf',
  ];
  /** Media types that can be uploaded. */
  static readonly ACCESS_TYPE: readonly string[] = [
    'image/jpeg',
    'image/png',
    'image/gif',
    'application/pdf',
    'application/msword',
    'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
    'application/vnd.ms-powerpoint',
    'application/vnd.openxmlformats-officedocument.presentationml.presentation',
    'application/vnd.openxmlformats-officedocument.presentationml.slideshow',
    'application/vnd.oasis.opendocument.text',
    'application/vnd.ms-excel',
    'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    'text/plain',
    'application/rtf',
  ];
  /** 30 MB in bytes. */
  static readonly SIZE_LIMIT = 30 * 1024 * 1024;
  /** Media types by file extension. Searching for a media type returns the first match, so the order matters. */
  static readonly MIME_TYPES: Readonly<Record<string, string>> = {
    txt: 'text/plain',
    docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
    doc: 'application/msword',
    pdf: 'application/pdf',
    jpg: 'image/jpeg',
    bmp: 'image/bmp',
    png: 'image/png',
    xls: 'application/vnd.ms-excel',
    xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
    rtf: 'application/rtf',
    ppt: 'application/vnd.ms-powerpoint',
    pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
    jpeg: 'image/jpeg',
    gif: 'image/gif',
    pps: 'application/vnd.ms-powerpoint',
    ppsx: 'application/vnd.openxmlformats-officedocument.presentationml.slideshow',
    odt: 'application/vnd.oasis.opendocument.text',
  };

  /** Types of changes to a document. */
  static readonly SHARE_ACTION = 'share_action';
  static readonly ROTATE_ACTION = 'rotate_action';

  /**
   * In degrees. 270 plus another 90 gives 360, which shows a picture the same way as 0, although
   * the two numbers aren't equal.
   */
  static readonly DEGREE_ROTATION = 90;
  static readonly ROTATE_DEFAULT = 0;
  static readonly ROTATE_90 = 90;
  static readonly ROTATE_180 = 180;
  static readonly ROTATE_270 = 270;
  static readonly ROTATE_360 = 360;
}
