import { actions, log, type model, services, state, util } from 'vkcore';
import { type ShownFile, showBlob, showDeviceFile } from '../../device/shownFile.ts';
import type { AttachmentKind } from '../../records/attachmentKind.ts';

/** Maximum size of an attachment, in bytes. */
const maxFileSize = 20 * 1024 * 1024;
export const maxMegabytes = maxFileSize / 1024 / 1024;

/** Location of the file: a path on the device, or a file object in the page. */
export type FileSource = { readonly path: string } | { readonly file: File };

/** A file that the attachment store has accepted for a record. */
interface StoredFile {
  readonly name: string;
  readonly contentType: string;
}

/** Deletes a file that wasn't attached to a record, by its name or path. */
export async function deleteUnattachedFile(name: string): Promise<void> {
  try {
    const provider = await services.AttachmentsProvider.getInstance();
    await provider.clearTempFiles([decodeURIComponent(name.slice(name.lastIndexOf('/') + 1))]);
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to delete a file that was not attached: ', error);
  }
}

/** A file that the user has chosen or recorded, until it is attached to a record. */
export class ChosenFile {
  #stored: StoredFile | undefined;

  private constructor(
    readonly kind: AttachmentKind,
    private readonly source: FileSource,
    private readonly preview: ShownFile,
  ) {}

  static async open(kind: AttachmentKind, source: FileSource): Promise<ChosenFile> {
    const preview = 'file' in source ? showBlob(source.file) : await showDeviceFile(source.path);
    return new ChosenFile(kind, source, preview);
  }

  /** Opens the same file again, for a user who returns to the form. */
  async reopen(): Promise<ChosenFile> {
    const file = await ChosenFile.open(this.kind, this.source);
    file.#stored = this.#stored;
    return file;
  }

  /** URL for the preview in the page. */
  get url(): string {
    return this.preview.url;
  }

  get fileName(): string | undefined {
    return 'file' in this.source ? this.source.file.name : undefined;
  }

  async isTooLarge(): Promise<boolean> {
    const { source } = this;
    return ('file' in source ? source.file.size : await util.File.checkFileSize(source.path)) > maxFileSize;
  }

  /** Stores the file for a record. Returns undefined if that fails. Later calls return the stored file. */
  async store(stateId: string, row: model.Row, childName: string): Promise<StoredFile | undefined> {
    if (this.#stored) return this.#stored;
    const { source } = this;
    const index = row.getChildRowCount(childName);
    const request = { objectName: row._getResourceName(), row: row.currentValues };
    await state.store.dispatch(
      'file' in source
        ? actions.uploadAttachmentBlob(stateId, source.file, index, request)
        : actions.uploadAttachment(stateId, source.path, index, request),
    );
    const { data: name, contentType = '' } = state.store.getState().detail[stateId]?.attachments?.[index] ?? {};
    this.#stored = name ? { name, contentType } : undefined;
    return this.#stored;
  }

  /** Releases the preview, and deletes the file if it wasn't attached. */
  async end(isAttached: boolean): Promise<void> {
    this.preview.release();
    if (!isAttached) await this.deleteStored();
  }

  /** Deletes the stored file, because it won't be attached. */
  async deleteStored(): Promise<void> {
    if (this.#stored) await deleteUnattachedFile(this.#stored.name);
  }
}
