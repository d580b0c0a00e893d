import { HttpError } from 'platform';
import { Runtime } from '../runtime/runtime.ts';

/** Initial and maximum time to wait for a server, in milliseconds. */
const [initialTimeout, maxTimeout] = [15_000, 60_000];

class ServerState {
  isSilent = false;
  timeout = initialTimeout;
}

/**
 * Milliseconds to wait for the server before the user is offered another way to continue. Some servers take long to
 * answer, so a timeout makes the next wait longer. It stays long while answers are slow.
 */
export const getServerTimeout = (): number => Runtime.current.get(ServerState).timeout;

/**
 * Whether a request has timed out, and none has been answered since. Browsers consider such a connection good, so every
 * caller would otherwise have to wait for its own timeout.
 */
export const isServerSilent = (): boolean => Runtime.current.get(ServerState).isSilent;

const isTimeout = (reason: unknown) => reason instanceof DOMException && reason.name === 'TimeoutError';

/**
 * Updates the state of the server after a request. Nothing changes if the caller cancels the request, since that says
 * nothing about the server.
 */
export async function trackServer<Answer>(
  runtime: Runtime,
  signal: AbortSignal | undefined,
  request: () => Promise<Answer>,
) {
  const state = runtime.get(ServerState);
  const [start, timeout] = [performance.now(), state.timeout];
  const updateTimeout = (time: number) => {
    state.timeout = Math.min(Math.max(time, initialTimeout), maxTimeout);
  };
  try {
    const answer = await request();
    state.isSilent = false;
    updateTimeout(2 * (performance.now() - start));
    return answer;
  } catch (error) {
    if (isTimeout(signal?.reason) || (error instanceof HttpError && error.code === 'timeout')) {
      state.isSilent = true;
      updateTimeout(2 * timeout);
    }
    throw error;
  }
}
