import { isPlainRecord } from '../kernel/plainRecord.ts';
import type { TokenSource } from './persistence.ts';
import { sendRequest } from './restSync.ts';

export interface AccessTokenRequest {
  readonly client_id: string;
  /** Stays in memory. */
  readonly client_secret: string;
  readonly bearer_url: string;
  /** The header that carries the client's credentials. */
  readonly auth_header?: string;
}

export interface AccessTokenResponse {
  readonly access_token?: string;
  readonly token_type?: string;
  /** In seconds. */
  readonly expires_in?: number;
}

/** Characters count as one byte each. */
export const _base64_encode = (text: string): string => btoa(text);

/** Gets a token for a client of its own, and puts it on the requests of the model or collection that carries this. */
export class OAuth implements TokenSource {
  #expires = Number.POSITIVE_INFINITY;

  constructor(
    readonly accessTokenRequest: AccessTokenRequest,
    public accessTokenResponse: AccessTokenResponse = {},
    /** The header that carries the token. */
    readonly header = 'Authorization',
  ) {}

  /** Waits for the answer. Fails with what the server says. */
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
        if (isPlainRecord(response)) this.#take(response);
      },
      error: (handle) => {
        throw new Error(handle.responseText);
      },
    });
  }

  #take(response: AccessTokenResponse): void {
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
