import { VKCoreLogger } from '../log/vkCoreLogger.ts';

/** What the work gives. A failure is logged and gives nothing: to readers a store that fails is an empty one. */
export async function nothingOnFailure<T>(store: string, work: () => Promise<T>): Promise<T | undefined> {
  try {
    return await work();
  } catch (error) {
    VKCoreLogger.getLogger().error(`The document store "${store}" failed: `, error);
    return undefined;
  }
}
