/*
 * Gives callers one check to run before a request, so that a missing connection surfaces as an
 * error like 'BI unavailable' rather than as a failed call.
 */
import { isInDemoMode } from '../definition/demoMode.ts';
import { isOnline } from '../device/deviceInfoProvider.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';

const hasServer = (): boolean => isOnline() && !isInDemoMode();

/** Throws when offline or in demo mode. */
export function requireService(name: string): void {
  if (!hasServer()) throw new VKCoreError(VKCoreErrorCode.NETWORK_UNAVAILABLE, `${name} unavailable`);
}
