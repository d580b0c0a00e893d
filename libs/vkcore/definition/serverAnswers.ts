import { ConnectionManagerFactory } from '../connection/connectionManager.ts';
import type { RequestHandler } from '../connection/requestHandler.ts';
import { HttpStatusCodes } from '../errors/httpStatusCodes.ts';
import { RestError } from '../errors/restError.ts';
import type { RestResponse } from '../errors/restResponse.ts';
import { restChecked } from '../log/restResponseCheck.ts';

/** The signal aborts the requests. */
export async function getRequestHandler(signal?: AbortSignal): Promise<RequestHandler> {
  const handler = (await ConnectionManagerFactory.getConnectionManager()).getRequestHandler();
  return Object.assign(handler, { signal });
}

/**
 * Returns the document that the server responds with. Rejects with a `RestError` if the server responds with an error,
 * or not at all.
 */
export async function askServer(request: (handler: RequestHandler) => Promise<RestResponse>): Promise<unknown> {
  return (await checked(request)).data;
}

const checked = restChecked(async (load: (handler: RequestHandler) => Promise<RestResponse>) =>
  load(await getRequestHandler()),
);

/** Whether the server has responded that it doesn't support this version of the app. */
export function isIncompatible(error: unknown): boolean {
  return error instanceof RestError && error.getRestResponse()?.status === HttpStatusCodes.IM_A_TEAPOT;
}
