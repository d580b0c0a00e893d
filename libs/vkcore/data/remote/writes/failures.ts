/*
 * Compares an error's code. Anything thrown that isn't a `VKCoreError` gives false.
 */
import { VKCoreError } from '../../../errors/vkCoreError.ts';
import type { VKCoreErrorCode } from '../../../errors/vkCoreErrorCode.ts';

export const hasCode = (error: unknown, code: VKCoreErrorCode) =>
  error instanceof VKCoreError && error.errorCode === code;
