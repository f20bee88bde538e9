import { DocumentConstants } from '@core/constants/document.constants';
import { getFileSize } from '@core/records/numbers';
import { readRecord } from '@core/records/read-record';

const LONE_PERCENT = /%(?![\da-f]{2})/gi;

/**
 * A document or photo that the business shares with clients, or a file that the service created for download.
 */
export class SharedDocumentModel extends DocumentConstants {
  declare readonly id?: string;
  /** The displayed name, also used for downloads. */
  declare readonly public_filename?: string;
  declare readonly fullName?: string;
  declare readonly extension?: string;
  /** The URL of the stored file. */
  declare readonly original_file?: string;
  declare readonly web_path?: string;
  /** In bytes. */
  declare readonly filesize: number;
  declare readonly is_shared: boolean;
  /** Shared with every client of the business. */
  declare readonly shared_globally: boolean;
  /** In degrees. */
  declare readonly rotate: number;
  /** The upload date, formatted for display. */
  declare readonly web_date?: string;

  constructor(data: object = {}) {
    super();
    const { original_file } = data as { readonly original_file?: string };
    // Encode the "%" in names such as "50% off.pdf", as the service wouldn't find the file otherwise.
    const address = original_file && { original_file: original_file.replace(LONE_PERCENT, '%25') };
    readRecord(
      this,
      { ...data, ...address },
      {
        flags: ['is_shared', 'shared_globally'],
        wholes: ['rotate'],
        decimals: ['filesize'],
      },
    );
  }

  get isPhoto(): boolean {
    return SharedDocumentModel.PHOTO_TYPE.includes((this.extension ?? '').toLowerCase());
  }

  get filesizeStr(): string {
    return getFileSize(this.filesize);
  }
}
