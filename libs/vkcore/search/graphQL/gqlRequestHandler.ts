/*
 * Sends the requests for type descriptions and saved searches through a RequestHandler for the
 * given connection. Both kinds go to the describe path with the same headers, which are built anew
 * for each request from the current session and locale.
 */
import type { Connection } from '../../connection/connection.ts';
import { joinHeaders, type RequestHeaders } from '../../connection/headers.ts';
import { RequestHandler } from '../../connection/requestHandler.ts';
import { Constants } from '../../constants/index.ts';
import type { RestResponse } from '../../errors/restResponse.ts';
import { MetricsLogger } from '../../log/metricsLogger.ts';
import { CoreSession } from '../../model/coreSession.ts';

/** Requests descriptions of the GraphQL service's types. */
export class GQLRequestHandler {
  readonly #handler: RequestHandler;

  constructor(connection: Connection) {
    this.#handler = new RequestHandler(connection);
  }

  getRequestHandler(): RequestHandler {
    return this.#handler;
  }

  /** The response has the status `GQL_NOT_MODIFIED` if `version` is the latest. */
  @MetricsLogger()
  getAllDescribes(version?: string, query?: string): Promise<RestResponse> {
    // Version v1 with the query type=deals gives /describe/v1?type=deals, and without a version
    // /describe?type=deals. The version is encoded here, but the query is added as it is, so the
    // caller must encode its values.
    return this.#describe(`${version ? `/${encodeURIComponent(version)}` : ''}${query ? `?${query}` : ''}`);
  }

  @MetricsLogger()
  getSaveSearchDefinition(typeName: string): Promise<RestResponse> {
    return this.#describe(`?props=savedSearch&type=${encodeURIComponent(typeName)}`);
  }

  /** The headers contain credentials, so only the duration of this call may be logged, never its result. */
  @MetricsLogger()
  getStaticHeaders(): RequestHeaders {
    // The session may have no properties yet. The API key is then left out instead of being sent
    // empty.
    const { graphQLApiKey, authHeaders } = CoreSession.current.properties ?? {};
    const standardHeaders = {
      channel: Constants.REQUEST_CHANNEL_NAME,
      'Accept-Language': this.#handler.getUserLocale(),
      ...(graphQLApiKey && { APIKey: graphQLApiKey }),
      'Content-Type': 'application/json',
      applicationId: Constants.APPLICATION_UUID,
    };
    return joinHeaders(standardHeaders, authHeaders);
  }

  #describe(pathSuffix: string): Promise<RestResponse> {
    return this.#handler.get(`${this.#handler.getGraphQLBaseUrl()}/describe${pathSuffix}`, this.getStaticHeaders());
  }
}
