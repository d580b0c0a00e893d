/*
 * Passes layout requests to an implementation registered at run time, so the callers here need no
 * import of it. The holder is obtained from the current runtime, and a provider must be set on it
 * before the first request.
 */
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import type { Row } from '../model/row.ts';
import { Runtime } from '../runtime/runtime.ts';

/** Provides the layouts of screens, which only the app knows. */
export interface AppLayoutProvider {
  getLayout(objectName: string, viewType: string, row?: Row): Promise<unknown>;
  /** The child's values select one of several layouts. */
  getChildLayout(
    objectName: string,
    childName: string,
    viewType: string,
    row?: Row,
    childValues?: Row['currentValues'],
  ): Promise<unknown>;
  getDataVisualizationConfigDescribe(): Promise<unknown>;
}

/** Forwards the core's requests for layouts to the app. */
export class AppLayoutProviderHolder implements AppLayoutProvider {
  #provider: AppLayoutProvider | undefined;

  static getInstance(): AppLayoutProviderHolder {
    return Runtime.current.get(AppLayoutProviderHolder);
  }

  /**
   * A later call replaces the provider for new requests, while those already forwarded finish with
   * the earlier one.
   */
  setAppLayoutProvider(provider: AppLayoutProvider): void {
    this.#provider = provider;
  }

  /**
   * Because this is async, the throw in `#required` reaches callers as a rejected promise, like a
   * failure of the provider itself.
   */
  async getLayout(...args: Parameters<AppLayoutProvider['getLayout']>): Promise<unknown> {
    return this.#required.getLayout(...args);
  }

  async getChildLayout(...args: Parameters<AppLayoutProvider['getChildLayout']>): Promise<unknown> {
    return this.#required.getChildLayout(...args);
  }

  async getDataVisualizationConfigDescribe(): Promise<unknown> {
    return this.#required.getDataVisualizationConfigDescribe();
  }

  /**
   * Evaluated on each request, so a holder obtained before registration works afterwards.
   */
  get #required(): AppLayoutProvider {
    if (this.#provider) return this.#provider;
    throw new VKCoreError(VKCoreErrorCode.APP_LAYOUT_PROVIDER_MISSING, 'Missing layout provider');
  }
}
