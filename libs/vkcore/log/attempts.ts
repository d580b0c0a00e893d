import { VKCoreLogger } from './vkCoreLogger.ts';

/** Logs a failure after the text, and rethrows it. */
export async function logged<T>(text: string, work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    VKCoreLogger.getLogger().error(text, error);
    throw error;
  }
}

/** Logs a failure after the text, and returns `fallback`. */
export async function orElse<T, Fallback>(
  text: string,
  fallback: Fallback,
  work: () => T | Promise<T>,
): Promise<T | Fallback> {
  try {
    return await work();
  } catch (error) {
    VKCoreLogger.getLogger().error(text, error);
    return fallback;
  }
}
