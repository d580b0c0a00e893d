import { HttpError } from 'platform';
import { RestError } from '../errors/restError.ts';
import type { RestResponse } from '../errors/restResponse.ts';
import { toError } from '../errors/toError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { CoreSession } from '../model/coreSession.ts';
import { createUserCheck } from '../runtime/createUserCheck.ts';
import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';
import { getUserLocale } from '../util/userLocale.ts';
import { isAddressOf } from './connection.ts';
import { EarlyAnswers } from './earlyAnswers.ts';
import { createUnauthorizedResponse, encodeBody, exchange } from './exchange.ts';
import { joinHeaders, type RequestHeaders } from './headers.ts';
import { traceRequest } from './requestTrace.ts';
import { ServiceAddresses } from './serviceAddresses.ts';
import { getServerTimeout } from './silentServer.ts';
import { VKCoreWorkerManager } from './workerManager.ts';

/** Called for every answer that refuses the session's credentials. The user then has to sign in again. */
export const sessionExpired = new Hook<() => void>(() => {});

/** Whether the user should have to sign in again if a request that starts now is refused. */
export const canAskForSignIn = new Hook<() => boolean>(() => true);

/**
 * Returns a different object after each sign-in, so that answers to requests with older credentials can be recognized.
 */
const currentCredentials = () => CoreSession.current.properties?.authHeaders;

/**
 * Finds out whether a request failed because the server redirects it. If the redirect leads to another host, the
 * browser's content policy blocks it, which looks exactly like a lost connection.
 */
class RedirectCheck {
  #pendingCheck: Promise<boolean> | undefined;

  /** Many requests fail at once when a session ends, so they share one check. */
  isRedirected(address: string, headers: RequestHeaders | undefined): Promise<boolean> {
    this.#pendingCheck ??= this.#request(address, headers).finally(() => {
      this.#pendingCheck = undefined;
    });
    return this.#pendingCheck;
  }

  async #request(address: string, headers: RequestHeaders | undefined): Promise<boolean> {
    try {
      const { status } = await exchange(address, {
        headers,
        redirect: 'manual',
        responseType: 'text',
        responseTimeout: getServerTimeout(),
      });
      // Browsers report a redirect only by the status 0.
      return status === 0 || [301, 302, 303, 307, 308].includes(status);
    } catch {
      return false;
    }
  }
}

/** Sends requests to the signed-in server and its services, and logs them. */
export class HttpClient extends ServiceAddresses {
  /** Cancels this client's current and future requests. */
  signal: AbortSignal | undefined;

  /**
   * Resolves with every answer, whatever its status. Rejects with a `RestError` if none arrives. A GET also rejects if
   * its user has signed out in the meantime. Callers that read with another method must check that themselves.
   */
  async doFetch(
    url: string,
    method: string,
    body?: unknown,
    headers?: RequestHeaders,
    checkUnauthorized = true,
  ): Promise<RestResponse> {
    const canAskUser = canAskForSignIn.current();
    const credentials = currentCredentials();
    const check = (response: RestResponse) => {
      // Other servers never got the session's credentials. A slow answer may refer to credentials from before the last
      // sign-in.
      const isOfSession = this.#isOwn(url) && credentials === currentCredentials();
      if (checkUnauthorized && canAskUser && isOfSession) this.checkUnAuthorizedStatus(response);
      return response;
    };
    try {
      return check(await this.#send(url, method, body, headers, false));
    } catch (error) {
      const isUnanswered = error instanceof RestError && error.child instanceof HttpError;
      if (!checkUnauthorized || !(await this.#leadsToSignIn(url, headers, error))) throw error;
      const refusal = check(createUnauthorizedResponse());
      // The server may have done the write before the session ended. If its answer was lost, the outcome is unknown.
      if (isUnanswered && method.toUpperCase() !== 'GET') throw error;
      return refusal;
    }
  }

  /** Like `doFetch`, but returns the binary content as data. */
  async doFetchBlob(url: string, method: string, body?: unknown, headers?: RequestHeaders): Promise<RestResponse> {
    const response = await this.#send(url, method, body, headers, true);
    const isPage = response.ok && /^text\/html\b/i.test(response.headers['content-type'] ?? '');
    return isPage && (await this.#leadsToSignIn(url, headers)) ? createUnauthorizedResponse() : response;
  }

  async get(url: string, headers?: RequestHeaders): Promise<RestResponse> {
    return this.doFetch(url, 'GET', undefined, headers ?? (await this.headersFor(url)));
  }

  async post(url: string, body: unknown, headers?: RequestHeaders): Promise<RestResponse> {
    return this.doFetch(url, 'POST', body, headers ?? (await this.headersFor(url)));
  }

  async delete(url: string): Promise<RestResponse> {
    return this.doFetch(url, 'DELETE', undefined, await this.headersFor(url));
  }

  /** Sends a GET ahead of time. The same request, sent later, gets the answer to this one. */
  async getEarly(url: string): Promise<void> {
    const address = this.addressOf(url);
    const headers = await this.headersFor(url);
    const request = () => VKCoreWorkerManager.networkRequest(address, headers, 'GET', undefined, false, this.signal);
    Runtime.current.get(EarlyAnswers).send(address, headers, request);
  }

  /** Returns the headers that every request for business objects needs. */
  async getRequestHeaders(): Promise<Record<string, string>> {
    return joinHeaders(this.#plainHeaders, currentCredentials());
  }

  getUserLocale(): string {
    return getUserLocale();
  }

  checkUnAuthorizedStatus({ status }: RestResponse): void {
    if (status === 401) sessionExpired.current();
  }

  /** Adds the session's credentials only for its own server: records can contain addresses of other servers. */
  protected async headersFor(url: string): Promise<RequestHeaders> {
    return this.#isOwn(url) ? this.getRequestHeaders() : this.#plainHeaders;
  }

  /** Whether the session has ended, and the server redirects to a sign-in page instead of answering. */
  async #leadsToSignIn(url: string, headers: RequestHeaders | undefined, error?: unknown): Promise<boolean> {
    const cause = error instanceof RestError ? error.child : undefined;
    const hasOtherCause = this.signal?.aborted || (cause instanceof HttpError && cause.code !== 'no-answer');
    if (hasOtherCause || !this.#isOwn(url)) return false;
    return Runtime.current.get(RedirectCheck).isRedirected(this.addressOf(url), headers);
  }

  #isOwn(url: string): boolean {
    return isAddressOf(this.connection, this.addressOf(url));
  }

  get #plainHeaders(): RequestHeaders {
    return { 'Content-Type': 'application/json', 'Accept-Language': this.getUserLocale() };
  }

  async #send(
    url: string,
    method: string,
    body: unknown,
    headers: RequestHeaders | undefined,
    isBinary: boolean,
  ): Promise<RestResponse> {
    const address = this.addressOf(url);
    const data = encodeBody(body);
    const logOutcome = traceRequest(address, method, data);
    const throwIfUserChanged = createUserCheck();
    const isRead = method.toUpperCase() === 'GET';
    const earlyAnswer = isRead && !isBinary ? Runtime.current.get(EarlyAnswers).take(address, headers) : undefined;
    let response: RestResponse;
    try {
      response = await (earlyAnswer ??
        VKCoreWorkerManager.networkRequest(address, headers, method, data, isBinary, this.signal));
    } catch (error) {
      logOutcome();
      throw new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, toError(error).message, error);
    }
    logOutcome(response);
    if (isRead) throwIfUserChanged();
    return response;
  }
}
