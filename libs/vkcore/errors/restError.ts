import type { RestResponse } from './restResponse.ts';
import { VKCoreError } from './vkCoreError.ts';
import { NetworkErrorCodes } from './vkCoreErrorCode.ts';

/** A failed request to a server. Has no response if the server didn't answer. */
export class RestError extends VKCoreError {
  restResponse: RestResponse | undefined;

  /** Returns the error for a code such as "VK-412". Undefined if failed requests never have this code. */
  static getErrorByStatusCode(code: string, message: string, child?: unknown): RestError | undefined {
    const known = NetworkErrorCodes.find((candidate) => candidate === code);
    return known && new RestError(known, message, child);
  }

  getRestResponse(): RestResponse | undefined {
    return this.restResponse;
  }

  setRestResponse(response: RestResponse): void {
    this.restResponse = response;
  }

  isServerError(): boolean {
    return this.restResponse !== undefined && this.restResponse.status >= 500;
  }

  isClientError(): boolean {
    return this.restResponse !== undefined && this.restResponse.status >= 400 && this.restResponse.status < 500;
  }
}
