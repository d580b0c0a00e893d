import { orElse } from '../log/attempts.ts';

/** To readers, a store that fails is an empty one. */
export const nothingOnFailure = <T>(store: string, work: () => Promise<T>): Promise<T | undefined> =>
  orElse(`The document store "${store}" failed: `, undefined, work);
