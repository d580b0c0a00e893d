import type { RestResponse } from '../errors/restResponse.ts';
import { timed } from '../log/metricsLogger.ts';
import { exchange, handleBlobResponse, handleFetchData } from './exchange.ts';
import type { RequestHeaders } from './headers.ts';

/** Tasks that run outside the page's main thread. */
export const WorkerTaskType = {
  USAGE_LOG_COMPRESS: 'usage_log_compress',
  NETWORK_REQUEST: 'network_request',
  CREATE_VIEW_TEMPLATE: 'create_view_template',
} as const;

async function request(
  url: string,
  headers: RequestHeaders | undefined,
  method: string,
  body: unknown,
  isBinary = false,
  signal?: AbortSignal,
): Promise<RestResponse> {
  const answer = await exchange(url, { method, headers, body, responseType: isBinary ? 'blob' : 'json', signal });
  return isBinary ? handleBlobResponse(answer) : handleFetchData(answer, method.toUpperCase() !== 'GET');
}

/** Requests don't block the page's main thread: the platform sends them, and reads the answers, in a worker. */
export const VKCoreWorkerManager = {
  /** Rejects only if no answer arrives, or if a successful answer isn't JSON. */
  networkRequest: timed(WorkerTaskType.NETWORK_REQUEST, request),
};
