import { Constants } from '../constants/index.ts';
import type { RestResponse } from '../errors/restResponse.ts';
import { RestResponseCheck } from '../log/restResponseCheck.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { Action } from '../model/action.ts';
import { CoreSession } from '../model/coreSession.ts';
import type { UrlDefinition } from '../model/urlDefinition.ts';
import { parseServer } from './connection.ts';
import { joinHeaders, type RequestHeaders } from './headers.ts';
import { HttpClient } from './httpClient.ts';
import { nativeFetch } from './nativeFetch.ts';
import { askBeforeSignIn, checkBrowserSignIn, ping, relayToken } from './preAuth.ts';
import type { RequestPayload } from './requestPayload.ts';
import { RESTVersionProvider } from './restVersionProvider.ts';
import { replaceHostPort } from './serviceAddresses.ts';

/** What an action needs of the request for its records. */
export type ActionTarget = Pick<UrlDefinition, 'getURI' | 'getPayload' | 'setFwkVersion'>;

interface OtherSandbox {
  readonly sandboxName: string | undefined;
  readonly url: string;
}

/** Where the action's request goes: lists are read at the address of their query, all else happens at the action's own. */
function actionAddress(action: Action, urlDefinition: ActionTarget): string {
  const readsList = !action.getIsItemLevelAction() && action.getName().toUpperCase() === 'GET';
  return readsList ? urlDefinition.getURI() : action.getEndpoint();
}

/**
 * Every call that the core makes to the signed-in server and its services. Cheap to make, one for each operation. Methods
 * with a `RestResponseCheck` reject with the `RestError` of a failed answer, the others resolve with it.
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

  /** Undefined for an action of another name: no request is sent. */
  async invokeCollectionAction(
    action: Action,
    urlDefinition: ActionTarget,
    headers: RequestHeaders,
  ): Promise<RestResponse | undefined> {
    const send = (all: RequestHeaders) =>
      this.doFetch(action.getEndpoint(), action.getMethod() ?? 'POST', urlDefinition.getPayload(), all);
    switch (action.getName().toUpperCase()) {
      case 'GET':
        return this.doFetch(urlDefinition.getURI(), 'GET', undefined, headers);
      case 'CREATE':
        return send(headers);
      case 'UPSERT': {
        const [name, value, ...rest] = action.getHeader()?.split('=') ?? [];
        const isHeader = name && value !== undefined && rest.length === 0;
        return send(isHeader ? joinHeaders(headers, { [name]: value }) : headers);
      }
      default:
        return undefined;
    }
  }

  /** Sends the changes of one record, or of a group, in one request. */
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

  /** Records of a resource that resemble the one in the body. */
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

  /** `path` starts below the search service, and holds the query. */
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
   * The application definition for this client, or 204 when `version` is the newest. `otherVersion` is what the client has
   * of the definition outside `sandboxName`. Undefined when no answer came.
   */
  @RestResponseCheck
  getAppDefinition(
    version: string,
    compatibilityExpression: string,
    applicationId: string,
    sandboxName?: string,
    otherVersion?: string,
  ): Promise<RestResponse | undefined> {
    const urlFor = (known: string) => this.getAppDefinitionUrl(known, compatibilityExpression, applicationId);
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

  /** The user's permissions among them. */
  getUserInfoControl(): Promise<RestResponse> {
    return this.get(`${this.getMobileRestApiUrl()}/userInfo`);
  }

  /** Asks for what the user may do, as far as the application definition cares. */
  getAccessControlPayload() {
    const { properties, definition } = CoreSession.current;
    return {
      userId: properties?.userName,
      filterMask: ['privilege'],
      privilegeFilter: definition?.connections?.privileges,
    };
  }

  /** Fails unless the server took the records. */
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

  /** Fails unless a server answers at the address. */
  isHostReachable(url: string): Promise<RestResponse> {
    return ping(this.addressOf(url));
  }

  invokePreAuthUrl(url: string, headers?: RequestHeaders): Promise<RestResponse> {
    return askBeforeSignIn(this.addressOf(url), headers);
  }

  /** In a browser: whether its own sign-in still holds. */
  checkWebAuthentication(url: string, headers?: RequestHeaders): Promise<RestResponse> {
    return checkBrowserSignIn(this.addressOf(url), headers);
  }

  /** Trades the cookies of a single sign-on for a new token. */
  refreshJWTToken(host?: string, port?: string, headers?: RequestHeaders): Promise<RestResponse> {
    const server = parseServer(host || this.connection.host, port || this.connection.port);
    return relayToken(replaceHostPort(this.getJwtTokenrelayUrl(), server), headers);
  }

  /**
   * One more try when the credentials were refused. `other` is asked when the server answers that there is nothing new in
   * another sandbox than the one that is known. Undefined when no answer came.
   */
  async #download(url: string, other?: OtherSandbox): Promise<RestResponse | undefined> {
    const headers = await this.getRequestHeaders();
    const fetch = (address: string) => this.doFetch(address, 'GET', undefined, headers, false);
    let answer: RestResponse;
    try {
      answer = await fetch(url);
      const sandbox = answer.status === 204 && answer.headers[Constants.APP_DEF_SANDBOX_RESP_HEADER_NAME];
      if (sandbox && other?.sandboxName && sandbox !== other.sandboxName) return await fetch(other.url);
    } catch (error) {
      VKCoreLogger.getLogger().error('A download of the app failed: ', error);
      return undefined;
    }
    return answer.status === 401 ? fetch(url) : answer;
  }
}
