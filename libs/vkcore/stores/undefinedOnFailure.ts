import { orElse } from '../log/attempts.ts';

/** Logs the failure of a store and returns undefined, so that readers treat it like an empty store. */
export const undefinedOnFailure = <T>(store: string, work: () => Promise<T>): Promise<T | undefined> =>
  orElse(`Failed to use the document store "${store}": `, undefined, work);
