import { HttpError } from 'platform';
import { Runtime } from '../runtime/runtime.ts';

class Line {
  isSilent = false;
}

/**
 * Whether somebody has waited for an answer in vain, and none has come to anybody since. Browsers take such a line for a good
 * one, and everybody would find out for themselves, each after a time of waiting.
 */
export const isLineSilent = (): boolean => Runtime.current.get(Line).isSilent;

const isTimeout = (reason: unknown) => reason instanceof DOMException && reason.name === 'TimeoutError';

/** Learns from how a request went. One that its caller no longer wanted says nothing. */
export async function listen<Answer>(
  runtime: Runtime,
  signal: AbortSignal | undefined,
  request: () => Promise<Answer>,
) {
  const line = runtime.get(Line);
  try {
    const answer = await request();
    line.isSilent = false;
    return answer;
  } catch (error) {
    if (isTimeout(signal?.reason) || (error instanceof HttpError && error.code === 'timeout')) line.isSilent = true;
    throw error;
  }
}
