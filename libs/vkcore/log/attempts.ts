import { toError } from '../errors/toError.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import type { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from './vkCoreLogger.ts';

/** If the work fails, logs `text` with the error, and rethrows the error. */
export async function logged<T>(text: string, work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    VKCoreLogger.getLogger().error(text, error);
    throw error;
  }
}

/** Like `logged`, but wraps errors that have no code in an error with this code, and with `message` if it's set. */
export const loggedWithCode = <T>(
  text: string,
  code: VKCoreErrorCode,
  work: () => Promise<T>,
  message?: string,
): Promise<T> =>
  logged(text, work).catch((error: unknown) => {
    throw error instanceof VKCoreError ? error : new VKCoreError(code, message ?? toError(error).message, error);
  });

/** If the work fails, logs `text` with the error, and returns `fallback`. */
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
