/*
 * Stops an operation that needs the server by throwing an error whose code tells being offline
 * from demo mode; offline is checked first, so it is what gets reported when both hold.
 */
import { isInDemoMode } from '../../definition/demoMode.ts';
import { isOffline } from '../../device/deviceInfoProvider.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';

/** Throws if the app is offline or in demo mode. */
export function requireServer(operation: string, Failure = VKCoreError): void {
  // A caller can pass its own error class, which is built with these same two arguments.
  const refuse = (code: VKCoreErrorCode, state: string) => {
    throw new Failure(code, `Remote ${operation} request while ${state}`);
  };
  if (isOffline()) {
    refuse(VKCoreErrorCode.ONLINE_REQUEST_MADE_WHILE_OFFLINE, 'offline');
  }
  if (isInDemoMode()) refuse(VKCoreErrorCode.ONLINE_REQUEST_MADE_WHILE_DEMO_MODE, 'in demo mode');
}
