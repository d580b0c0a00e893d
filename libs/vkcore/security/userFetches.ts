/*
 * Gets documents about the user from the server, or from the device when the server can't deliver
 * them. Each exported function pairs a provider's request with its local read, and `fetchOrRead`
 * chooses between the two. A result of undefined means that the stored copy was needed but missing
 * too, which callers have to handle.
 */
import { AccessControlProvider } from '../definition/user/accessControlProvider.ts';
import { NamedRoutesProvider } from '../definition/user/namedRoutesProvider.ts';
import type { NamedRoutes, UserAccess, UserInfo, UserSettings } from '../definition/user/userDocuments.ts';
import { UserInfoProvider } from '../definition/user/userInfoProvider.ts';
import { UserSettingsProvider } from '../definition/user/userSettingsProvider.ts';
import type { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { RestError } from '../errors/restError.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';

type Device = Pick<DeviceInfoProvider, 'isOffline'>;

/** Returns the server's copy, or the stored one if there's no answer. Rejects if the server answers with an error. */
async function fetchOrRead<T>(
  device: Device | undefined,
  fetch: () => Promise<T | undefined>,
  read: () => T | undefined,
): Promise<T | undefined> {
  // Without a device, this is a purely local read. The state is checked only once, before the
  // request, so `updateFromServer` calls again if `findServer` has switched to offline mode
  // meanwhile.
  if (!device || device.isOffline()) return read();
  try {
    // `await` is needed inside the `try`, as a rejection would otherwise bypass the `catch`.
    return (await fetch()) ?? read();
  } catch (error) {
    // Failed requests are already logged where they are made.
    if (!(error instanceof VKCoreError)) VKCoreLogger.getLogger().error(error);
    // A lost connection is a `RestError` too, but without a response.
    if (error instanceof RestError && error.getRestResponse()) throw error;
    // Errors that carry no server response end here, so the caller can't tell an old copy from a
    // new one.
    return read();
  }
}

export function fetchUserSettings(device?: Device): Promise<UserSettings | undefined> {
  const provider = UserSettingsProvider.getInstance();
  // Wrapped in a function, so that no request starts when the device is offline.
  const fetch = () => provider.getAndStoreRemoteUserSettings();
  return fetchOrRead(device, fetch, () => provider.getOwnUserSettings());
}

export function fetchUserAccess(device?: Device): Promise<UserAccess | undefined> {
  const provider = AccessControlProvider.getInstance();
  const fetch = () => provider.fetchUserAccess();
  return fetchOrRead(device, fetch, () => provider.getLocalUserAccess());
}

export function fetchUserInfo(device?: Device): Promise<UserInfo | undefined> {
  const provider = UserInfoProvider.getInstance();
  const fetch = () => provider.fetchUserInfo();
  return fetchOrRead(device, fetch, () => provider.getLocalUserInfo());
}

export function fetchNamedRoutes(device?: Device): Promise<NamedRoutes | undefined> {
  const provider = NamedRoutesProvider.getInstance();
  const fetch = () => provider.fetchNamedRoutes();
  return fetchOrRead(device, fetch, () => provider.getLocalNamedRoutes());
}
