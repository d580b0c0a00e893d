import { VKCoreError } from '../../errors/vkCoreError.ts';
import type { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';

/** Converts any error of the work to a `VKCoreError` with this code and message. The original error becomes its cause. */
export async function failAs<T>(code: VKCoreErrorCode, message: string, work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    throw new VKCoreError(code, message, error);
  }
}
