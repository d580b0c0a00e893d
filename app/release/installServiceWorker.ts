import { log, type Runtime, util } from 'vkcore';

/** Delay in milliseconds, so that the first screen loads before the files of all other screens. */
const installDelay = 1500;

/**
 * Makes the browser cache the app's files, so that the app starts without a network. On phones, they are in the app's
 * package.
 */
export function installServiceWorker({ ended }: Runtime): void {
  // Browsers have no service workers for unencrypted pages, except for those from the same machine.
  if (util.Utility.isOnDevice() || !('serviceWorker' in navigator)) return;
  const timer = setTimeout(() => {
    navigator.serviceWorker.register('/serviceWorker.js').catch((error: unknown) => {
      log.VKCoreLogger.getLogger().warn(
        'Failed to install the service worker, so the app needs a network to start: ',
        error,
      );
    });
  }, installDelay);
  ended.addEventListener('abort', () => clearTimeout(timer));
}
