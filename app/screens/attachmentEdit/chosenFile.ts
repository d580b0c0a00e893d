import { actions, log, type model, services, state, util } from 'vkcore';
import { type ShownFile, showBlob, showDeviceFile } from '../../device/shownFile.ts';
import type { AttachmentKind } from '../../records/attachmentKind.ts';
import { decodeToBytes } from '../../shell/formatting/base64.ts';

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

/** Describes a chosen file in a draft. */
export interface DraftFile {
  readonly kind: AttachmentKind;
  /** Undefined if the app ended before the file was stored. */
  readonly stored: StoredFile | undefined;
  readonly fileName: string | undefined;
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
  #storing: Promise<StoredFile | undefined> | undefined;

  private constructor(
    readonly kind: AttachmentKind,
    private readonly source: FileSource,
    private readonly preview: ShownFile,
  ) {}

  static async open(kind: AttachmentKind, source: FileSource): Promise<ChosenFile> {
    const preview = 'file' in source ? showBlob(source.file) : await showDeviceFile(source.path);
    return new ChosenFile(kind, source, preview);
  }

  /** Opens the stored file of a draft. Undefined if the device doesn't have it. */
  static async restore({ kind, stored, fileName }: DraftFile): Promise<ChosenFile | undefined> {
    if (!stored) return undefined;
    const provider = await services.AttachmentsProvider.getInstance();
    const content = await provider.getTempAttachmentData(stored.name).catch(() => null);
    if (content === null) return undefined;
    const file = new File([decodeToBytes(content)], fileName ?? stored.name, { type: stored.contentType });
    const restored = await ChosenFile.open(kind, { file });
    restored.#setStored(stored);
    return restored;
  }

  /** Opens the same file again, for a user who returns to the form. */
  async reopen(): Promise<ChosenFile> {
    const file = await ChosenFile.open(this.kind, this.source);
    if (this.#stored) file.#setStored(this.#stored);
    return file;
  }

  /** Description with which `restore` finds the file after the app has ended. */
  get draft(): DraftFile {
    return { kind: this.kind, stored: this.#stored, fileName: this.fileName };
  }

  /** URL for the preview in the page. */
  get url(): string {
    return this.preview.url;
  }

  get fileName(): string | undefined {
    return 'file' in this.source ? this.source.file.name : undefined;
  }

  /** Rejects if the phone has deleted the file before it was stored. */
  async isTooLarge(): Promise<boolean> {
    const { source } = this;
    // Larger files aren't stored.
    if (this.#stored) return false;
    return ('file' in source ? source.file.size : await util.File.checkFileSize(source.path)) > maxFileSize;
  }

  /** Stores the file for a record. Returns undefined if that fails. Later calls return the stored file. */
  async store(stateId: string, row: model.Row, childName: string): Promise<StoredFile | undefined> {
    this.#storing ??= this.#upload(stateId, row, childName);
    this.#stored = await this.#storing;
    if (!this.#stored) this.#storing = undefined;
    return this.#stored;
  }

  #setStored(stored: StoredFile): void {
    this.#stored = stored;
    this.#storing = Promise.resolve(stored);
  }

  async #upload(stateId: string, row: model.Row, childName: string): Promise<StoredFile | undefined> {
    const { source } = this;
    const index = row.getChildRowCount(childName);
    const request = { objectName: row._getResourceName(), row: row.currentValues };
    await state.store.dispatch(
      'file' in source
        ? actions.uploadAttachmentBlob(stateId, source.file, index, request)
        : actions.uploadAttachment(stateId, source.path, index, request),
    );
    const { data: name, contentType = '' } = state.store.getState().detail[stateId]?.attachments?.[index] ?? {};
    return name ? { name, contentType } : undefined;
  }

  /** Releases the preview, and deletes the file if it wasn't attached. */
  async end(isAttached: boolean): Promise<void> {
    this.preview.release();
    if (!isAttached) await this.deleteStored();
  }

  /** Deletes the stored file, because it won't be attached. */
  async deleteStored(): Promise<void> {
    const stored = await this.#storing;
    if (stored) await deleteUnattachedFile(stored.name);
  }
}
