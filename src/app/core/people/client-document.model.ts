import { DocumentConstants } from '@core/constants/document.constants';
import { getFileSize } from '@core/records/numbers';
import { readRecord } from '@core/records/read-record';

const LONE_PERCENT = /%(?![\da-f]{2})/gi;

/** A document or photo that the business keeps for its clients, or a file that the service makes for a download. */
export class SharedDocumentModel extends DocumentConstants {
  declare readonly id?: string;
  /** The name shown for the file, which a downloaded copy is saved under. */
  declare readonly public_filename?: string;
  declare readonly fullName?: string;
  declare readonly extension?: string;
  /** The address of the stored file. */
  declare readonly original_file?: string;
  declare readonly web_path?: string;
  /** In bytes. */
  declare readonly filesize: number;
  declare readonly is_shared: boolean;
  /** Shared with every client of the business. */
  declare readonly shared_globally: boolean;
  /** In degrees. */
  declare readonly rotate: number;
  /** The day of the upload, as it is shown. */
  declare readonly web_date?: string;

  constructor(data: object = {}) {
    super();
    const { original_file } = data as { readonly original_file?: string };
    // In "50% off.pdf" it stands for itself, and no service would find the file.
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
