import { type Connection, isLoopback, type Server } from './connection.ts';

/** As definitions name the signed-in server. */
const root = `https://\${host}:\${port}`;

export function replaceHostPort(url: string, { host, port }: Server): string {
  return url.replace(/\$\{host\}/g, () => host).replace(/\$\{port\}/g, () => port);
}

/**
 * Servers behind a proxy link to themselves as they are reached from there: by "http:", and at a port of their own. From here,
 * this server is called safely and where the user has found it.
 */
function callSafely(url: string, { host, port }: Server): string {
  if (!/^http:/i.test(url) || !URL.canParse(url)) return url;
  const { hostname } = new URL(url);
  return hostname === host && !isLoopback(hostname)
    ? url.replace(/^http:\/\/[^/?#]*/i, `https://${host}:${port}`)
    : url;
}

/** Where the services of the signed-in server are. */
export class ServiceAddresses {
  constructor(protected readonly connection: Connection) {}

  /** Business objects. */
  getCrmRestApiUrl(): string {
    return this.#at('/crmRestApi/resources/latest');
  }

  /** Facts of the server itself, such as where its other services are. */
  getHlvnRestApiUrl(): string {
    return this.#at('/hlvnRestApi/resources/latest');
  }

  /** For any server: it still holds "${host}" and "${port}". */
  getJwtTokenrelayUrl(): string {
    return `${root}/hlvnRestApi/tokenrelay`;
  }

  /** What the app asks about itself and its user. */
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

  /** Reports. */
  getBIBaseUrl(): string {
    return this.#at('/reportApi');
  }

  /** News of companies. */
  getLumafactUrl(): string {
    return this.#at('/companySignalApi/signals');
  }

  getRecommendationsFeedbackUrl(sourceId: string): string {
    return `${this.getCrmRestApiUrl()}/recommendations/${encodeURIComponent(sourceId)}/feedback`;
  }

  /** Undefined unless the end point can be reached safely. */
  getFeedsApiUrl(endpoint: string | undefined): string | undefined {
    return endpoint && /^https:\/\//i.test(endpoint) ? `${endpoint.replace(/\/+$/, '')}/feedsApi` : undefined;
  }

  /** An address of a definition or of a record's link, as it is to be called. */
  protected addressOf(url: string): string {
    return callSafely(replaceHostPort(url, this.connection), this.connection);
  }

  #at(path: string): string {
    return this.addressOf(root + path);
  }
}
