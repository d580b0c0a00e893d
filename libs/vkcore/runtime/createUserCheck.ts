import { Runtime } from './runtime.ts';

/** Identifies the period in which the device stores one user's data. */
class UserPeriod {}

/**
 * Returns a check that throws if the current user's data has been removed since this call. Check every answer that was
 * requested in the user's name, or it could be stored and shown as the next user's.
 */
export function createUserCheck(): () => void {
  const runtime = Runtime.current;
  const period = runtime.getOfUser(UserPeriod);
  return () => {
    if (runtime.getOfUser(UserPeriod) !== period) throw new Error('The user who made the request has signed out');
  };
}
