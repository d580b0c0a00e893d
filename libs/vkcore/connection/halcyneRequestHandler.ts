/*
 * Reads activity feeds with the session's credentials and finds the address of their service. One
 * method asks the signed-in server for that address but only returns it, while another builds the
 * feeds URL from the address in the session store. The address must therefore be stored between
 * the two calls.
 */
import type { RestResponse } from '../errors/restResponse.ts';
import { FeedsServiceError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { CoreSession } from '../model/coreSession.ts';
import { getHalcyneEndpoint } from './halcyneEndpoint.ts';
import { joinHeaders, type RequestHeaders } from './headers.ts';
import { RequestHandler } from './requestHandler.ts';

const noService = () =>
  new FeedsServiceError(VKCoreErrorCode.NO_HALCYNE_SERVICE_ERROR, 'No halcyne service available for this host');

/** Calls to the activity feeds, which are a separate service. */
export class HalcyneRequestHandler extends RequestHandler {
  getHalcyneStaticHeaders(): RequestHeaders {
    // Sends only the language, so a locale such as "en-US" becomes "en".
    return { 'Content-Type': 'application/json', 'Accept-Language': this.getUserLocale().slice(0, 2) };
  }

  getAuthTokenHeader(): RequestHeaders | undefined {
    return CoreSession.current.properties?.authHeaders;
  }

  invokeFeedsGet(feeds: { getUri(): string }): Promise<RestResponse> {
    const headers = joinHeaders(this.getHalcyneStaticHeaders(), this.getAuthTokenHeader());
    // With `false`, a 401 from the feeds is returned to the caller and doesn't trigger
    // `sessionExpired`.
    return this.doFetch(feeds.getUri(), 'GET', undefined, headers, false);
  }

  /** Rejects if no endpoint is known for this server. */
  async getHalcyneEndpoint(): Promise<string> {
    // Calls the imported function, which reads the session store, not this method.
    const url = this.getFeedsApiUrl(getHalcyneEndpoint());
    if (!url) throw noService();
    return url;
  }

  /** Asks the server for the endpoint of its feeds. */
  async fetchHalcyneEndpoint(): Promise<string> {
    try {
      const url = `${this.getHlvnRestApiUrl()}/TopologyRegistryEnterpriseApplicationEndpoints/CRV_SAAS_APP`;
      const { ok, data } = await this.get(url);
      if (!ok || typeof data !== 'object' || data === null || !('ExternalEndpoint' in data)) throw noService();
      // A null endpoint becomes an empty string and doesn't reject.
      return String(data.ExternalEndpoint ?? '');
    } catch (error) {
      VKCoreLogger.getLogger().error('Error fetching Halcyne endpoint: ', error);
      throw error;
    }
  }
}
