import { isPlainRecord } from '../kernel/plainRecord.ts';
import type { TokenSource } from './persistence.ts';
import { sendRequest } from './restSync.ts';

export interface AccessTokenRequest {
  readonly client_id: string;
  /** Only kept in memory. */
  readonly client_secret: string;
  readonly bearer_url: string;
  /** Name of the header for the client's credentials. */
  readonly auth_header?: string;
}

export interface AccessTokenResponse {
  readonly access_token?: string;
  readonly token_type?: string;
  /** Lifetime of the token, in seconds. */
  readonly expires_in?: number;
}

/** Only accepts characters that fit into one byte. */
export const _base64_encode = (text: string): string => btoa(text);

/** Gets an access token with the client's own credentials, and adds it to the requests of a model or collection. */
export class OAuth implements TokenSource {
  #expires = Number.POSITIVE_INFINITY;

  constructor(
    readonly accessTokenRequest: AccessTokenRequest,
    public accessTokenResponse: AccessTokenResponse = {},
    /** Name of the header for the token. */
    readonly header = 'Authorization',
  ) {}

  /** Gets a token. Blocks until the server responds, and throws the text of an error response. */
  clientCredentialGrant(): void {
    const { client_id: id, client_secret: secret, bearer_url: url, auth_header: header } = this.accessTokenRequest;
    sendRequest({
      type: 'POST',
      url,
      data: 'grant_type=client_credentials',
      contentType: 'application/x-www-form-urlencoded',
      headers: { [header ?? 'Authorization']: `Basic ${_base64_encode(`${id}:${secret}`)}` },
      isBlocking: true,
      success: (response) => {
        if (isPlainRecord(response)) this.#storeResponse(response);
      },
      error: (handle) => {
        throw new Error(handle.responseText);
      },
    });
  }

  #storeResponse(response: AccessTokenResponse): void {
    this.accessTokenResponse = { ...this.accessTokenResponse, ...response };
    const { expires_in: seconds } = response;
    this.#expires = seconds === undefined ? Number.POSITIVE_INFINITY : Date.now() + seconds * 1000;
  }

  isInitialized(): boolean {
    return this.accessTokenResponse.access_token !== undefined && Date.now() < this.#expires;
  }

  getHeader(): Readonly<Record<string, string>> {
    if (!this.isInitialized()) this.clientCredentialGrant();
    return { [this.header]: `Bearer ${this.accessTokenResponse.access_token}` };
  }
}
