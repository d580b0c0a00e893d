import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import type { FilePlace, Platform } from 'platform';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { decodeBase64 } from '../../stores/base64.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import { undefinedIfMissing } from '../../stores/fileStore.ts';
import { Cipher } from '../db/cipher.ts';
import { getDatabaseKey } from '../db/databaseKey.ts';

const service = 'parkedWrites';
const parkedFolder: FilePlace = { root: 'data', path: 'parkedWrites' };

/** Hashes the name of a file, since it may reveal the contents. */
const sealedNameOf = (name: string) => bytesToHex(sha256(utf8ToBytes(name)));

/**
 * Everything that belongs to one owner of parked writes, but isn't in the database: a random key in the keychain, and a
 * folder with encrypted copies of the files that the writes refer to. The keychain can't list its keys, so the folders
 * tell which owners exist.
 */
export class ParkedFiles {
  readonly #folder: FilePlace;

  constructor(
    private readonly platform: Platform,
    readonly owner: string,
  ) {
    this.#folder = { ...parkedFolder, path: `${parkedFolder.path}/${encodeURIComponent(owner)}` };
  }

  /** Removes the keys and files of all owners. */
  static async removeAll({ files, keychain }: Platform): Promise<void> {
    for (const { name } of (await undefinedIfMissing(files.list(parkedFolder))) ?? []) {
      await keychain.remove(decodeURIComponent(name), service);
    }
    await undefinedIfMissing(files.remove(parkedFolder));
  }

  /** Encrypts the text, and copies the files into the folder. Encrypts nothing until the keychain has the key. */
  async seal(text: string, fileNames: readonly string[]): Promise<string> {
    await this.platform.files.makeFolder(this.#folder);
    const cipher = await this.#getCipher();
    for (const name of fileNames) {
      const uploads = await getUploads();
      const content = await uploads.findByKey(name);
      if (content !== null) {
        await this.platform.files.write(this.#placeOf(name), await cipher.seal(decodeBase64(content), name));
      } else if ((await uploads.getFilePath(name)) !== null) {
        throw fileError('A file of a pending write could not be read');
      }
    }
    return cipher.sealText(text, this.owner);
  }

  /** Undefined if nobody can read the text anymore, because its key was lost. Rejects if the keychain fails. */
  async open(sealed: string): Promise<string | undefined> {
    return (await this.#getCipher()).openText(sealed, this.owner).catch(reportUnreadable);
  }

  /** Copies the files back to where writes look for them. */
  async restoreFiles(fileNames: readonly string[]): Promise<void> {
    for (const name of fileNames) {
      const sealed = await undefinedIfMissing(this.platform.files.readBlob(this.#placeOf(name)));
      if (!sealed) continue;
      const bytes = new Uint8Array(await sealed.arrayBuffer());
      const content = await (await this.#getCipher()).open(bytes, name).catch(reportUnreadable);
      if (content && !(await (await getUploads()).upsert(name, undefined, new Blob([content])))) {
        throw fileError('A file of a pending write could not be restored');
      }
    }
  }

  /** Removes the unencrypted files that have an encrypted copy. */
  async removeOriginals(): Promise<void> {
    const copies = new Set(await this.#listCopies());
    if (copies.size === 0) return;
    const uploads = await getUploads();
    const names = await uploads.getAllDocumentIds();
    await uploads.clearTempFiles(names.filter((name) => copies.has(sealedNameOf(name))));
  }

  async removeCopies(): Promise<void> {
    for (const name of await this.#listCopies()) await this.platform.files.remove(this.#inFolder(name));
  }

  async #listCopies(): Promise<readonly string[]> {
    return ((await undefinedIfMissing(this.platform.files.list(this.#folder))) ?? []).map(({ name }) => name);
  }

  async #getCipher(): Promise<Cipher> {
    try {
      return await Cipher.of((await getDatabaseKey(this.owner, service)).key);
    } catch (cause) {
      throw new Error('The keychain could not provide the key for pending writes', { cause });
    }
  }

  #placeOf(fileName: string): FilePlace {
    return this.#inFolder(sealedNameOf(fileName));
  }

  #inFolder(name: string): FilePlace {
    return { ...this.#folder, path: `${this.#folder.path}/${name}` };
  }
}

const fileError = (message: string) => new VKCoreError(VKCoreErrorCode.ATTACHMENT_FILE_READ_ERROR, message);

async function getUploads() {
  const store = await DocumentStoreRegistry.getAttachmentUploadTempStore();
  if (store) return store;
  throw fileError('The files of pending writes are not accessible');
}

function reportUnreadable(error: unknown): undefined {
  VKCoreLogger.getLogger().error('Failed to decrypt parked data with the key of its owner: ', error);
}
