/*
 * Downloads a file through the connection's request handler, stores it under a hash of its URL and
 * returns the address of the stored copy with its size and type. The content is checked before the
 * store is touched, and the path is asked for only after the file was stored. If there is no
 * content, store or path, the call ends in a `RemoteRequestError`. Reading and clearing look up
 * the same store again on each call.
 */
import { ConnectionManagerFactory } from '../../connection/connectionManager.ts';
import { isOnDevice } from '../../device/device.ts';
import { isOffline } from '../../device/deviceInfoProvider.ts';
import { RemoteRequestError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { MetricsLogger } from '../../log/metricsLogger.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { DownloadedFile } from '../../state/slices/singleFetches.ts';
import { BinaryFileStore } from '../../stores/binaryFileStore.ts';
import { DocumentStoreRegistry } from '../../stores/documentStoreRegistry.ts';
import type { BinaryStore } from '../../stores/keyedStore.ts';
import { hashUrl } from '../../util/hashes.ts';

const failure = (message: string) => new RemoteRequestError(VKCoreErrorCode.REMOTE_FETCH_FAILED, message);

/**
 * Turns a missing store into an error, so callers need no null check. `clearAll` catches it and
 * returns false, while the other methods reject.
 */
async function getStore(): Promise<BinaryStore> {
  const store = await DocumentStoreRegistry.getUrlDownloadStore();
  if (!store) throw failure('There is no store for downloaded files');
  return store;
}

/** Downloads files by their URL. The device stores the latest copy of each. */
export class UrlDownloadProvider {
  static async getInstance(): Promise<UrlDownloadProvider> {
    return Runtime.current.get(UrlDownloadProvider);
  }

  @MetricsLogger()
  async fetchUrl(url: string): Promise<DownloadedFile> {
    try {
      // The `await` matters: without it, a rejected download would leave the `try` block before
      // the `catch` could log it.
      return await this.#download(url);
    } catch (error) {
      VKCoreLogger.getLogger().error('Exception in url download fetchurl: ', error);
      throw error;
    }
  }

  /** Returns the content as Base64 text. */
  @MetricsLogger()
  async readLocalData(key: string): Promise<string | null> {
    // The key goes to the store as it is, while `#download` stores files under `hashUrl(url)`. A
    // caller that has only the URL must hash it first.
    return (await getStore()).findByKey(key);
  }

  /** Removes all files. Returns false if that fails. In a browser, it does nothing and returns true. */
  async clearAll(): Promise<boolean> {
    if (!isOnDevice()) return true;
    try {
      await (await getStore()).clearAll();
      return true;
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to remove the downloaded files: ', error);
      return false;
    }
  }

  async #download(url: string): Promise<DownloadedFile> {
    // Checked before a connection is requested, so an offline call fails with its own error code
    // and not as a failed fetch.
    if (isOffline()) {
      const code = VKCoreErrorCode.ONLINE_REQUEST_MADE_WHILE_OFFLINE;
      throw new RemoteRequestError(code, 'Remote url download request while offline');
    }
    const handler = (await ConnectionManagerFactory.getConnectionManager()).getRequestHandler();
    const { data } = await handler.downloadAttachment(url);
    // An answer without a Blob stops here, so it can't replace the copy from an earlier download.
    if (!(data instanceof Blob)) throw failure('The download has no content');
    const store = await getStore();
    const key = hashUrl(url);
    const isKept = await store.upsert(key, undefined, data);
    const localUrl = isKept && (await store.getFilePath(key));
    if (!localUrl) throw failure('The downloaded file could not be stored');
    // Stays false for other kinds of stores. Spreading false or an empty string adds nothing, so
    // the result then has no `nativeUrl` property at all.
    const nativeUrl = store instanceof BinaryFileStore && (await store.getNativeFilePath(key));
    return { localUrl, size: data.size, type: data.type, ...(nativeUrl && { nativeUrl }) };
  }
}
