import { actions, log, type model, services, state, util } from 'vkcore';
import { type ShownFile, showBlob, showDeviceFile } from '../../device/shownFile.ts';
import type { AttachmentKind } from '../../records/attachmentKind.ts';

/** Bytes. */
const largest = 20 * 1024 * 1024;
export const largestInMegabytes = largest / 1024 / 1024;

/** Where the file is: on the device, or in the hands of the page. */
export type FileSource = { readonly path: string } | { readonly file: File };

/** What the store has taken in for a record. */
interface StoredFile {
  readonly name: string;
  readonly contentType: string;
}

/** Removes what no record has got, by its name or its path. */
export async function forgetFile(name: string): Promise<void> {
  try {
    const provider = await services.AttachmentsProvider.getInstance();
    await provider.clearTempFiles([decodeURIComponent(name.slice(name.lastIndexOf('/') + 1))]);
  } catch (error) {
    log.VKCoreLogger.getLogger().error('A file that was not attached stays on the device: ', error);
  }
}

/** A file that the user has chosen or made, until it belongs to a record. */
export class ChosenFile {
  #stored: StoredFile | undefined;

  private constructor(
    readonly kind: AttachmentKind,
    private readonly source: FileSource,
    private readonly shown: ShownFile,
  ) {}

  static async open(kind: AttachmentKind, source: FileSource): Promise<ChosenFile> {
    const shown = 'file' in source ? showBlob(source.file) : await showDeviceFile(source.path);
    return new ChosenFile(kind, source, shown);
  }

  /** The same file for a page that shows it once more. */
  async reopen(): Promise<ChosenFile> {
    const file = await ChosenFile.open(this.kind, this.source);
    file.#stored = this.#stored;
    return file;
  }

  /** For the page. */
  get url(): string {
    return this.shown.url;
  }

  get fileName(): string | undefined {
    return 'file' in this.source ? this.source.file.name : undefined;
  }

  async isTooLarge(): Promise<boolean> {
    const { source } = this;
    return ('file' in source ? source.file.size : await util.File.checkFileSize(source.path)) > largest;
  }

  /** Has the store keep it for the record. Undefined when that failed. Once it is there, later calls find it. */
  async store(stateId: string, row: model.Row, childName: string): Promise<StoredFile | undefined> {
    if (this.#stored) return this.#stored;
    const { source } = this;
    const index = row.getChildRowCount(childName);
    const request = { objectName: row._getResourceName(), row: row.getCurrentValues() };
    await state.store.dispatch(
      'file' in source
        ? actions.uploadAttachmentBlob(stateId, source.file, index, request)
        : actions.uploadAttachment(stateId, source.path, index, request),
    );
    const { data: name, contentType = '' } = state.store.getState().detail[stateId]?.attachments?.[index] ?? {};
    this.#stored = name ? { name, contentType } : undefined;
    return this.#stored;
  }

  /** The page no longer shows it. What no record has got is removed from the device. */
  async end(isAttached: boolean): Promise<void> {
    this.shown.release();
    if (!isAttached) await this.forget();
  }

  /** No record gets it. */
  async forget(): Promise<void> {
    if (this.#stored) await forgetFile(this.#stored.name);
  }
}
