import { MetricsLogger } from '../log/metricsLogger.ts';
import { encodeBlob } from './base64.ts';
import { FileStore, undefinedIfMissing } from './fileStore.ts';
import type { BinaryStore, ContentDescription } from './keyedStore.ts';
import { undefinedOnFailure } from './undefinedOnFailure.ts';

/** Stores binary content of one kind as files that the device can open and play. */
export class BinaryFileStore extends FileStore implements BinaryStore {
  /** Returns null if the file is missing or can't be read. */
  @MetricsLogger()
  async findByKey(key: string): Promise<string | null> {
    const content = await undefinedOnFailure(this.dirName, () =>
      undefinedIfMissing(this.platform.files.readBlob(this.place(key))),
    );
    return content ? encodeBlob(content) : null;
  }

  @MetricsLogger({ logArgs: true })
  async getFilePath(key: string): Promise<string | null> {
    return (await this.urlOf(key)) ?? null;
  }

  getNativeFilePath(key: string): Promise<string | null> {
    return this.getFilePath(key);
  }

  @MetricsLogger()
  async upsert(key: string, _description: ContentDescription | null | undefined, data: Blob): Promise<boolean> {
    await this.platform.files.write(this.place(key), data);
    return true;
  }

  /** Returns the device's URL of a file in the temporary folder, from which iOS plays sound and video. */
  getTmpFilePathUrl(name: string): string {
    return this.platform.fileUrls.of({ root: 'temp', path: name });
  }

  copyToTmpFolder(key: string, name: string): Promise<void> {
    return this.platform.files.copy(this.place(key), { root: 'temp', path: name });
  }

  override async delete(key: string): Promise<boolean> {
    await this.#removeCopies([key]);
    return super.delete(key);
  }

  override async clearAll(): Promise<void> {
    await this.#removeCopies((await undefinedIfMissing(this.getAllDocumentIds())) ?? []);
    await super.clearAll();
  }

  /** Removes the copies of these files from the temporary folder. Their names begin with the keys. */
  async #removeCopies(keys: readonly string[]): Promise<void> {
    const { files } = this.platform;
    const prefixes = keys.flatMap((key) => [`${key}.`, `${encodeURIComponent(key)}.`]);
    const entries = (await undefinedIfMissing(files.list({ root: 'temp', path: '' }))) ?? [];
    const copies = entries.filter(({ name }) => prefixes.some((prefix) => `${name}.`.startsWith(prefix)));
    await Promise.all(copies.map(({ name }) => undefinedIfMissing(files.remove({ root: 'temp', path: name }))));
  }
}

/** Stores attached files until the record and its attachments reach the server. */
export class AttachmentUploadTempFileStore extends BinaryFileStore {
  constructor() {
    super('attachmentUploadTempStore');
  }

  /** Copies a file on the device into the store, under the given name. */
  async copyAttachmentFile(url: string, name: string): Promise<void> {
    const source = this.platform.fileUrls.place(url);
    if (!source) throw new Error('The file is outside the folders that the app may read');
    await this.platform.files.copy(source, this.place(name));
  }

  async clearTempFiles(names: readonly string[]): Promise<void> {
    await Promise.all(names.map((name) => this.delete(name)));
  }
}
