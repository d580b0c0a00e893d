import { Constants } from '../constants/index.ts';
import type { RestResponse } from '../errors/restResponse.ts';
import { RestResponseCheck } from '../log/restResponseCheck.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { Action } from '../model/action.ts';
import { CoreSession } from '../model/coreSession.ts';
import type { UrlDefinition } from '../model/urlDefinition.ts';
import { parseServer } from './connection.ts';
import { isMalformed } from './exchange.ts';
import { joinHeaders, type RequestHeaders } from './headers.ts';
import { HttpClient } from './httpClient.ts';
import { nativeFetch } from './nativeFetch.ts';
import { askBeforeSignIn, checkBrowserSignIn, ping, relayToken } from './preAuth.ts';
import type { RequestPayload } from './requestPayload.ts';
import { RESTVersionProvider } from './restVersionProvider.ts';
import { replaceHostPort } from './serviceAddresses.ts';

/** The parts of a URL definition that an action's request needs. */
export type ActionTarget = Pick<UrlDefinition, 'getURI' | 'getPayload' | 'setFwkVersion'>;

/** Contains the URL to request if the server uses another sandbox than `sandboxName`. */
interface SandboxFallback {
  readonly sandboxName: string | undefined;
  readonly url: string;
}

/**
 * Returns the address of the action's request. Lists are read from the address of their query. Everything else uses the
 * action's own address.
 */
function actionAddress(action: Action, urlDefinition: ActionTarget): string {
  const readsList = !action.getIsItemLevelAction() && action.getName().toUpperCase() === 'GET';
  return readsList ? urlDefinition.getURI() : action.getEndpoint();
}

/**
 * All calls from the core to the signed-in server and its services. Create an instance for each operation: that's
 * cheap. Methods with `RestResponseCheck` reject with a `RestError` if the server responds with an error. All other
 * methods resolve with the response, even if it's an error.
 */
export class RequestHandler extends HttpClient {
  static readonly nativeFetch = nativeFetch;

  @RestResponseCheck
  async invokeAction(
    action: Action,
    urlDefinition: ActionTarget,
    extraHeaders?: RequestHeaders,
  ): Promise<RestResponse | undefined> {
    const [requestType] = action.getRequestType() ?? [];
    const responseType = action.getResponseContentType();
    const headers = joinHeaders(
      await this.headersFor(actionAddress(action, urlDefinition)),
      requestType ? { 'Content-Type': requestType } : undefined,
      responseType ? { Accept: responseType } : undefined,
      extraHeaders,
    );
    const version = await this.getRESTFwkVersion();
    if (version !== undefined) urlDefinition.setFwkVersion(version);
    return action.getIsItemLevelAction()
      ? this.invokeItemLevelAction(action, urlDefinition, headers)
      : this.invokeCollectionAction(action, urlDefinition, headers);
  }

  invokeItemLevelAction(action: Action, urlDefinition: ActionTarget, headers: RequestHeaders): Promise<RestResponse> {
    return this.doFetch(action.getEndpoint(), action.getMethod() ?? 'GET', urlDefinition.getPayload(), headers);
  }

  /** Supports the actions "get", "create" and "upsert". For others, sends no request and returns undefined. */
  async invokeCollectionAction(
    action: Action,
    urlDefinition: ActionTarget,
    headers: RequestHeaders,
  ): Promise<RestResponse | undefined> {
    const send = (allHeaders: RequestHeaders) =>
      this.doFetch(action.getEndpoint(), action.getMethod() ?? 'POST', urlDefinition.getPayload(), allHeaders);
    switch (action.getName().toUpperCase()) {
      case 'GET':
        return this.doFetch(urlDefinition.getURI(), 'GET', undefined, headers);
      case 'CREATE':
        return send(headers);
      case 'UPSERT': {
        const [name, value, ...moreParts] = action.getHeader()?.split('=') ?? [];
        const isHeader = name && value !== undefined && moreParts.length === 0;
        return send(isHeader ? joinHeaders(headers, { [name]: value }) : headers);
      }
      default:
        return undefined;
    }
  }

  /** Sends the changes to a record, or to a group of records, in one request. */
  @RestResponseCheck
  async invokeBatch(urlDefinition: Pick<UrlDefinition, 'endpoint' | 'getPayload'>): Promise<RestResponse> {
    return this.post(urlDefinition.endpoint ?? this.getCrmRestApiUrl(), urlDefinition.getPayload());
  }

  @RestResponseCheck
  async invokeCustomMethod(
    endpoint: string,
    method: string,
    contentType: string | undefined,
    body: unknown,
  ): Promise<RestResponse> {
    const type = contentType ? { 'Content-Type': contentType } : undefined;
    return this.doFetch(endpoint, method, body, joinHeaders(await this.headersFor(endpoint), type));
  }

  /** Finds records of the resource that resemble the record in the body. */
  @RestResponseCheck
  async invokeFetchDuplicates(resource: string, body: unknown): Promise<RestResponse> {
    return this.post(`${this.getCrmRestApiUrl()}/${encodeURIComponent(resource)}/action/findDuplicates`, body);
  }

  @RestResponseCheck
  async downloadAttachment(url: string): Promise<RestResponse> {
    return this.doFetchBlob(url, 'GET', undefined, await this.headersFor(url));
  }

  fetchLovData(url: string): Promise<RestResponse> {
    return this.get(url);
  }

  /** `path` is relative to the search service, and includes the query. */
  @RestResponseCheck
  async invokeElasticGet(path: string): Promise<RestResponse> {
    return this.get(`${this.getSearchUrl()}/${path}`);
  }

  @RestResponseCheck
  async invokeSearch(body: unknown): Promise<RestResponse> {
    return this.post(`${this.getSearchUrl()}/search`, body);
  }

  @RestResponseCheck
  async invokeAggregation(body: unknown): Promise<RestResponse> {
    return this.post(`${this.getSearchUrl()}/aggregations`, body);
  }

  getGraphQLResponse(query: string): Promise<RestResponse> {
    return this.post(this.getGraphQLBaseUrl(), { query });
  }

  /**
   * Returns the application definition for this client, or status 204 if `version` is the latest. If the server has
   * nothing newer, but uses another sandbox than `sandboxName`, requests the definition again with `otherVersion`.
   * Undefined if no answer arrives.
   */
  @RestResponseCheck
  getAppDefinition(
    version: string,
    compatibilityExpression: string,
    applicationId: string,
    sandboxName?: string,
    otherVersion?: string,
  ): Promise<RestResponse | undefined> {
    const urlFor = (knownVersion: string) =>
      this.getAppDefinitionUrl(knownVersion, compatibilityExpression, applicationId);
    return this.#download(urlFor(version), otherVersion ? { sandboxName, url: urlFor(otherVersion) } : undefined);
  }

  @RestResponseCheck
  getAppSettings(settingsId: string, sandboxName?: string): Promise<RestResponse | undefined> {
    const url = this.getAppSettingsUrl(settingsId);
    return this.#download(url, { sandboxName, url });
  }

  invokeMetadataService(url: string, query: string): Promise<RestResponse | undefined> {
    return this.#download(`${url}?${query}`);
  }

  getScriptData(version: string, territory: string, applicationId: string): Promise<RestResponse> {
    const query = new URLSearchParams({ version, territory });
    return this.get(`${this.getMobileRestApiUrl()}/scripts/${encodeURIComponent(applicationId)}?${query}`);
  }

  /** Includes the user's permissions. */
  getUserInfoControl(): Promise<RestResponse> {
    return this.get(`${this.getMobileRestApiUrl()}/userInfo`);
  }

  /** Returns a request for the user's privileges, limited to those that the application definition uses. */
  getAccessControlPayload() {
    const { properties, definition } = CoreSession.current;
    return {
      userId: properties?.userName,
      filterMask: ['privilege'],
      privilegeFilter: definition?.connections?.privileges,
    };
  }

  /** Rejects unless the server accepts the log. */
  @RestResponseCheck
  async uploadLog(name: string, upload: object): Promise<RestResponse> {
    return this.post(`${this.getMobileRestApiUrl()}/logs/${encodeURIComponent(name)}`, upload);
  }

  sendSalesSuggestions(payload: RequestPayload): Promise<RestResponse> {
    return this.post(`${this.getCrmRestApiUrl()}/salesSuggestions`, payload);
  }

  async getRESTFwkVersion(): Promise<number | undefined> {
    return RESTVersionProvider.getInstance().getRESTFwkVersion();
  }

  /** Rejects unless a server answers at the address. */
  isHostReachable(url: string): Promise<RestResponse> {
    return ping(this.addressOf(url));
  }

  invokePreAuthUrl(url: string, headers?: RequestHeaders): Promise<RestResponse> {
    return askBeforeSignIn(this.addressOf(url), headers);
  }

  /** For browsers only: checks whether the browser's own sign-in is still valid. */
  checkWebAuthentication(url: string, headers?: RequestHeaders): Promise<RestResponse> {
    return checkBrowserSignIn(this.addressOf(url), headers);
  }

  /** Exchanges the cookies of a single sign-on for a new token. */
  refreshJWTToken(host?: string, port?: string, headers?: RequestHeaders): Promise<RestResponse> {
    const server = parseServer(host || this.connection.host, port || this.connection.port);
    return relayToken(replaceHostPort(this.getJwtTokenrelayUrl(), server), headers);
  }

  /**
   * Downloads data, and tries once more if the credentials are refused. If the server has nothing new, but uses another
   * sandbox than the client, requests the URL in `fallback`. Undefined if no answer arrives. Rejects if the answer is
   * malformed.
   */
  async #download(url: string, fallback?: SandboxFallback): Promise<RestResponse | undefined> {
    const headers = await this.getRequestHeaders();
    const fetch = (address: string) => this.doFetch(address, 'GET', undefined, headers, false);
    let answer: RestResponse;
    try {
      answer = await fetch(url);
      const sandbox = answer.status === 204 && answer.headers[Constants.APP_DEF_SANDBOX_RESP_HEADER_NAME];
      if (sandbox && fallback?.sandboxName && sandbox !== fallback.sandboxName) return await fetch(fallback.url);
    } catch (error) {
      if (isMalformed(error)) throw error;
      VKCoreLogger.getLogger().error('Failed to download data for the app: ', error);
      return undefined;
    }
    return answer.status === 401 ? fetch(url) : answer;
  }
}
