import { HttpError } from 'platform';
import { Runtime } from '../runtime/runtime.ts';

/** Milliseconds that somebody waits for a server at first, and at most. */
const [first, most] = [15_000, 60_000];

class Line {
  isSilent = false;
  patience = first;
}

/**
 * Milliseconds to wait for a sign of the server before the user gets another way. Some servers need long for each answer, so
 * a wait in vain makes the next one longer, and it stays so while answers are slow.
 */
export const getServerTimeout = (): number => Runtime.current.get(Line).patience;

/**
 * Whether somebody has waited for an answer in vain, and none has come to anybody since. Browsers take such a line for a good
 * one, and everybody would find out for themselves, each after a time of waiting.
 */
export const isServerSilent = (): boolean => Runtime.current.get(Line).isSilent;

const isTimeout = (reason: unknown) => reason instanceof DOMException && reason.name === 'TimeoutError';

/** Learns from how a request went. One that its caller no longer wanted says nothing. */
export async function listen<Answer>(
  runtime: Runtime,
  signal: AbortSignal | undefined,
  request: () => Promise<Answer>,
) {
  const line = runtime.get(Line);
  const [begin, patience] = [performance.now(), line.patience];
  const setPatience = (time: number) => {
    line.patience = Math.min(Math.max(time, first), most);
  };
  try {
    const answer = await request();
    line.isSilent = false;
    setPatience(2 * (performance.now() - begin));
    return answer;
  } catch (error) {
    if (isTimeout(signal?.reason) || (error instanceof HttpError && error.code === 'timeout')) {
      line.isSilent = true;
      setPatience(2 * patience);
    }
    throw error;
  }
}
