import { toError } from '../errors/toError.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import type { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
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

/** Like `logged`. Adds a code to errors that have none, and the message if there is one. */
export const loggedWithCode = <T>(
  text: string,
  code: VKCoreErrorCode,
  work: () => Promise<T>,
  message?: string,
): Promise<T> =>
  logged(text, work).catch((error: unknown) => {
    throw error instanceof VKCoreError ? error : new VKCoreError(code, message ?? toError(error).message, error);
  });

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
