import { Constants } from '../constants/index.ts';
import type { RestResponse } from '../errors/restResponse.ts';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/**
 * Version of the server's REST framework. The version in use changes only together with the application definition,
 * whose links and addresses belong to that version.
 */
export class RESTVersionProvider {
  static getInstance(): RESTVersionProvider {
    return Runtime.current.get(RESTVersionProvider);
  }

  /** Stores the server's version from its answer to a ping. */
  storeCurrentFrameworkVersionData({ headers }: RestResponse): void {
    const version = Number(headers[Constants.FRAMEWORK_VERSION_RESP_HEADER_NAME]);
    if (version > 0) this.#store.set(Constants.SERVER_FRAMEWORK_VERSION_KEY, version);
  }

  /** Starts using the server's version. */
  setCurrentRESTFrameworkVersion(): void {
    const version = this.#read(Constants.SERVER_FRAMEWORK_VERSION_KEY);
    if (version) this.#store.set(Constants.CURRENT_FRAMEWORK_VERSION_KEY, version);
  }

  getRESTFwkVersion(): number | undefined {
    return this.#read(Constants.CURRENT_FRAMEWORK_VERSION_KEY) ?? this.#read(Constants.SERVER_FRAMEWORK_VERSION_KEY);
  }

  get #store() {
    return WebStoreFactory.getLocalStore();
  }

  #read(key: string): number | undefined {
    return Number(this.#store.get(key)) || undefined;
  }
}
