import { Runtime } from './runtime.ts';

/** Lasts as long as the device keeps one user's data. */
class Stay {}

/**
 * Returns a check that throws once the data of the present user was removed. An answer that was asked for in their name
 * must pass it, or it would be kept and shown as the next user's.
 */
export function watchUser(): () => void {
  const runtime = Runtime.current;
  const stay = runtime.getOfUser(Stay);
  return () => {
    if (runtime.getOfUser(Stay) !== stay) throw new Error('The user who asked has left');
  };
}
