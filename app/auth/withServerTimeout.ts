import { connection } from 'vkcore';
import { SignInError } from './signInError.ts';

/**
 * Rejects with "no-answer" if the work takes too long, for example in a dead spot where connections only seem to be
 * open. Time during which the page is suspended doesn't count: users can look something up in another app and then
 * continue signing in.
 */
export async function withServerTimeout<T>(work: Promise<T>, timeout = connection.getServerTimeout()): Promise<T> {
  let timer: ReturnType<typeof setInterval> | undefined;
  const timedOut = new Promise<never>((_, reject) => {
    let seconds = 0;
    timer = setInterval(() => {
      seconds++;
      if (seconds * 1000 >= timeout) reject(new SignInError('no-answer', 'The server did not answer in time'));
    }, 1000);
  });
  try {
    return await Promise.race([work, timedOut]);
  } finally {
    clearInterval(timer);
  }
}
