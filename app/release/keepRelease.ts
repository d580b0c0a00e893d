import { log, type Runtime, util } from 'vkcore';

/** In milliseconds: the first screen loads before all the others. */
const headStart = 1500;

/** Has a browser keep the app's files, so that it starts without network. A phone has them in its package. */
export function keepRelease({ ended }: Runtime): void {
  // Pages that come unencrypted from another machine get no service worker.
  if (util.Utility.isOnDevice() || !('serviceWorker' in navigator)) return;
  const timer = setTimeout(() => {
    navigator.serviceWorker.register('/serviceWorker.js').catch((error: unknown) => {
      log.VKCoreLogger.getLogger().warn('The app cannot be kept for a start without network: ', error);
    });
  }, headStart);
  ended.addEventListener('abort', () => clearTimeout(timer));
}
