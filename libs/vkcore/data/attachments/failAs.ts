import { VKCoreError } from '../../errors/vkCoreError.ts';
import type { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';

/** Whatever fails in the work fails with this code and message, and with its cause. */
export async function failAs<T>(code: VKCoreErrorCode, message: string, work: () => Promise<T>): Promise<T> {
  try {
    return await work();
  } catch (error) {
    throw new VKCoreError(code, message, error);
  }
}
