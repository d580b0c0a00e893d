import { Constants } from '../constants/index.ts';
import type { RestResponse } from '../errors/restResponse.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/** Local-store key of a version that the server tells, the key of the one before, and the header that tells it. */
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
  store.set(previousKey, store.get(key));
  store.set(key, headers[header] ?? '');
}
