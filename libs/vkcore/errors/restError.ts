import { VKCoreError } from './vkCoreError.ts';
import { NetworkErrorCodes } from './vkCoreErrorCode.ts';

/** What an error tells about the server's answer. `RestResponse` is one. */
export interface RestAnswer {
  readonly ok: boolean;
  readonly status: number;
  readonly statusText: string;
  /** The body, parsed or as text. */
  readonly data?: unknown;
  readonly headers: Readonly<Record<string, string>>;
}

/** A server call failed: with an answer of the server, or without any. */
export class RestError extends VKCoreError {
  restResponse: RestAnswer | undefined;

  /** The error for a code such as "VK-412", or nothing when no failed call has that code. */
  static getErrorByStatusCode(code: string, message: string, child?: unknown): RestError | undefined {
    const known = NetworkErrorCodes.find((candidate) => candidate === code);
    return known && new RestError(known, message, child);
  }

  getRestResponse(): RestAnswer | undefined {
    return this.restResponse;
  }

  setRestResponse(response: RestAnswer): void {
    this.restResponse = response;
  }

  isServerError(): boolean {
    return this.restResponse !== undefined && this.restResponse.status >= 500;
  }

  isClientError(): boolean {
    return this.restResponse !== undefined && this.restResponse.status >= 400 && this.restResponse.status < 500;
  }
}
