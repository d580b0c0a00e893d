import { connection } from 'vkcore';
import { SignInError } from './signInError.ts';

/**
 * Fails as if no answer had come when it takes too long, as in a dead spot where lines only seem to be open. Time in which
 * the page stood still does not count: who looks something up in another app comes back to a sign-in that goes on.
 */
export async function inTime<T>(work: Promise<T>, patience = connection.getServerTimeout()): Promise<T> {
  let timer: ReturnType<typeof setInterval> | undefined;
  const silence = new Promise<never>((_, reject) => {
    let seconds = 0;
    timer = setInterval(() => {
      seconds++;
      if (seconds * 1000 >= patience) reject(new SignInError('no-answer', 'The server does not answer'));
    }, 1000);
  });
  try {
    return await Promise.race([work, silence]);
  } finally {
    clearInterval(timer);
  }
}
