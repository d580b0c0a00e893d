/*
 * Records the versions that a response reports in its headers, and keeps the value each one
 * replaces. Each exported constant pairs two local store keys with a header, and
 * storeServerVersion works the same way for whichever it gets.
 */
import { Constants } from '../constants/index.ts';
import type { RestResponse } from '../errors/restResponse.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/**
 * Describes a version that the server sends in a header: the local store keys for it and its previous value, and the
 * header.
 */
interface ServerVersion {
  readonly key: string;
  readonly previousKey: string;
  readonly header: string;
}

export const scriptVersion: ServerVersion = {
  key: Constants.APP_DEF_SCRIPT_VERSION,
  previousKey: Constants.PREV_SCRIPT_VERSION,
  header: Constants.APP_DEF_SCRIPT_VERSION_RESP_HEADER_NAME,
};

export const translationVersion: ServerVersion = {
  key: Constants.APP_DEF_TRANSLATION_VERSION,
  previousKey: Constants.PREV_TRANSLATION_VERSION,
  header: Constants.APP_DEF_TRANSLATION_VERSION_RESP_HEADER_NAME,
};

export const botTranslationVersion: ServerVersion = {
  key: Constants.APP_DEF_BOT_TRANSLATION_VERSION,
  previousKey: Constants.PREV_BOT_TRANSLATION_VERSION,
  header: Constants.APP_DEF_BOT_TRANSLATION_VERSION_RESP_HEADER_NAME,
};

export function storeServerVersion({ key, previousKey, header }: ServerVersion, { headers }: RestResponse): void {
  const store = WebStoreFactory.getLocalStore();
  // Must come first, because the next line overwrites the key. If "5" is stored and "6" arrives,
  // the previous key gets "5"; another "6" then makes both "6".
  store.set(previousKey, store.get(key));
  // A response without the header stores an empty text.
  store.set(key, headers[header] ?? '');
}
