import { SignInError } from './signInError.ts';

/** Milliseconds that somebody waits for a server before they get another way. */
const patience = 15_000;

/** Fails as if no answer had come when it takes too long, as in a dead spot where lines only seem to be open. */
export async function inTime<T>(work: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const silence = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new SignInError('no-answer', 'The server does not answer')), patience);
  });
  try {
    return await Promise.race([work, silence]);
  } finally {
    clearTimeout(timer);
  }
}
