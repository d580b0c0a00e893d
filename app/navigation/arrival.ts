import { type Runtime, webstore } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';

/**
 * Delay before a link or notification is handled, in milliseconds. If the link or notification has opened the app, the
 * app needs this time to start.
 */
const startDelay = 500;

export function runAfterStartDelay(runtime: Runtime, work: () => void): void {
  const timer = setTimeout(() => {
    runtime.ended.removeEventListener('abort', stop);
    work();
  }, startDelay);
  const stop = () => clearTimeout(timer);
  runtime.ended.addEventListener('abort', stop);
}

/**
 * Whether a user is signed in and the core has started for them. Until then, links, notifications and shared files have
 * to wait for the home screen.
 */
export function isAppReady(): boolean {
  return webstore.WebStoreFactory.getSessionStore().get(Constants.BOOTSTRAP_COMPLETE_FLAG) === 'yes';
}
