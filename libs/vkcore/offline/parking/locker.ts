import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';
import type { FilePlace, Platform } from 'platform';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { decodeBase64 } from '../../stores/base64.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import { unlessMissing } from '../../stores/fileStore.ts';
import { Cipher } from '../db/cipher.ts';
import { getDatabaseKey } from '../db/databaseKey.ts';

const service = 'parkedWrites';
const lockers: FilePlace = { root: 'data', path: 'parkedWrites' };

/** A file's name may tell what it holds. */
const sealedNameOf = (name: string) => bytesToHex(sha256(utf8ToBytes(name)));

/**
 * What one owner of parked writes has outside the database: a random key in the keychain, and a folder with sealed copies of
 * the files that the writes name. The keychain cannot list its keys, so the folders tell whose there are.
 */
export class Locker {
  readonly #folder: FilePlace;

  constructor(
    private readonly platform: Platform,
    readonly owner: string,
  ) {
    this.#folder = { ...lockers, path: `${lockers.path}/${encodeURIComponent(owner)}` };
  }

  /** Everybody's keys and files. */
  static async removeAll({ files, keychain }: Platform): Promise<void> {
    for (const { name } of (await unlessMissing(files.list(lockers))) ?? []) {
      await keychain.remove(decodeURIComponent(name), service);
    }
    await unlessMissing(files.remove(lockers));
  }

  /** Copies the files in. Nothing is sealed until the keychain has the key. Returns the sealed text. */
  async seal(text: string, fileNames: readonly string[]): Promise<string> {
    await this.platform.files.makeFolder(this.#folder);
    const cipher = await this.#getCipher();
    for (const name of fileNames) {
      const uploads = await getUploads();
      const content = await uploads.findByKey(name);
      if (content !== null) {
        await this.platform.files.write(this.#placeOf(name), await cipher.seal(decodeBase64(content), name));
      } else if ((await uploads.getFilePath(name)) !== null) {
        throw fileError('A file of a waiting write cannot be read');
      }
    }
    return cipher.sealText(text, this.owner);
  }

  /** Undefined for a text that nobody can read any more, since its key was lost. A keychain that fails, fails it. */
  async open(sealed: string): Promise<string | undefined> {
    return (await this.#getCipher()).openText(sealed, this.owner).catch(reportUnreadable);
  }

  /** Copies the files out to where writes look for them. */
  async restoreFiles(fileNames: readonly string[]): Promise<void> {
    for (const name of fileNames) {
      const sealed = await unlessMissing(this.platform.files.readBlob(this.#placeOf(name)));
      if (!sealed) continue;
      const bytes = new Uint8Array(await sealed.arrayBuffer());
      const content = await (await this.#getCipher()).open(bytes, name).catch(reportUnreadable);
      if (content && !(await (await getUploads()).upsert(name, undefined, new Blob([content])))) {
        throw fileError('A file of a waiting write cannot be brought back');
      }
    }
  }

  /** Removes the files in clear of which there is a sealed copy. */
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
    return ((await unlessMissing(this.platform.files.list(this.#folder))) ?? []).map(({ name }) => name);
  }

  async #getCipher(): Promise<Cipher> {
    try {
      return await Cipher.of((await getDatabaseKey(this.owner, service)).key);
    } catch (cause) {
      throw new Error('The keychain has no key for waiting writes', { cause });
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
  throw fileError('The files of waiting writes cannot be reached');
}

function reportUnreadable(error: unknown): undefined {
  VKCoreLogger.getLogger().error('Something that was put aside does not open with the key of its owner: ', error);
}
