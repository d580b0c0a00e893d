import { type Connection, isLoopback, type Server } from './connection.ts';

/** Address of the signed-in server, as application definitions write it. */
const root = `https://\${host}:\${port}`;

export function replaceHostPort(url: string, { host, port }: Server): string {
  return url.replace(/\$\{host\}/g, () => host).replace(/\$\{port\}/g, () => port);
}

/**
 * Behind a proxy, a server's links to itself contain "http:" and an internal port. Replaces both, so that the request
 * is encrypted and uses the address at which the user has reached the server.
 */
function toPublicAddress(url: string, { host, port }: Server): string {
  if (!/^http:/i.test(url) || !URL.canParse(url)) return url;
  const { hostname } = new URL(url);
  return hostname === host && !isLoopback(hostname)
    ? url.replace(/^http:\/\/[^/?#]*/i, `https://${host}:${port}`)
    : url;
}

/** Addresses of the signed-in server's services. */
export class ServiceAddresses {
  constructor(protected readonly connection: Connection) {}

  /** For business objects. */
  getCrmRestApiUrl(): string {
    return this.#at('/crmRestApi/resources/latest');
  }

  /** For information about the server itself, such as the addresses of its other services. */
  getHlvnRestApiUrl(): string {
    return this.#at('/hlvnRestApi/resources/latest');
  }

  /** Still contains "${host}" and "${port}", so that it can be used for any server. */
  getJwtTokenrelayUrl(): string {
    return `${root}/hlvnRestApi/tokenrelay`;
  }

  /** For requests about the app itself and its user. */
  getMobileRestApiUrl(): string {
    return this.#at('/mobileRestApi');
  }

  getMetadataUrl(): string {
    return `${this.getMobileRestApiUrl()}/definitions`;
  }

  getAppSettingsRestApiUrl(): string {
    return `${this.getMobileRestApiUrl()}/settings`;
  }

  getAppDefinitionUrl(version: string, compatibilityExpression: string, applicationId: string): string {
    return (
      `${this.getMetadataUrl()}/${encodeURIComponent(applicationId)}?appVersion=${version}` +
      `&versionCompatibilityExp=${encodeURIComponent(compatibilityExpression)}`
    );
  }

  getAppSettingsUrl(settingsId: string): string {
    return `${this.getAppSettingsRestApiUrl()}/${encodeURIComponent(settingsId)}`;
  }

  getGraphQLBaseUrl(): string {
    return this.#at('/graphqlApi');
  }

  getSearchUrl(): string {
    return this.#at('/searchApi');
  }

  /** For reports. */
  getBIBaseUrl(): string {
    return this.#at('/reportApi');
  }

  /** For company news. */
  getLumafactUrl(): string {
    return this.#at('/companySignalApi/signals');
  }

  getRecommendationsFeedbackUrl(sourceId: string): string {
    return `${this.getCrmRestApiUrl()}/recommendations/${encodeURIComponent(sourceId)}/feedback`;
  }

  /** Undefined unless the endpoint uses HTTPS. */
  getFeedsApiUrl(endpoint: string | undefined): string | undefined {
    return endpoint && /^https:\/\//i.test(endpoint) ? `${endpoint.replace(/\/+$/, '')}/feedsApi` : undefined;
  }

  /** Returns the URL to call for an address from a definition, or from a link in a record. */
  protected addressOf(url: string): string {
    return toPublicAddress(replaceHostPort(url, this.connection), this.connection);
  }

  #at(path: string): string {
    return this.addressOf(root + path);
  }
}
