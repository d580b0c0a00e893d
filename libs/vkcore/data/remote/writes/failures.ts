import { VKCoreError } from '../../../errors/vkCoreError.ts';
import type { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../../log/vkCoreLogger.ts';

export const hasCode = (error: unknown, code: VKCoreErrorCode) =>
  error instanceof VKCoreError && error.errorCode === code;

export async function logFailure<T>(message: string, work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    VKCoreLogger.getLogger().error(message, error);
    throw error;
  }
}
