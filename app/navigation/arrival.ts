import { type Runtime, webstore } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';

/** What opens the app comes before the app itself is up. */
const patience = 500;

export function afterArrival(runtime: Runtime, work: () => void): void {
  const timer = setTimeout(() => {
    runtime.ended.removeEventListener('abort', stop);
    work();
  }, patience);
  const stop = () => clearTimeout(timer);
  runtime.ended.addEventListener('abort', stop);
}

/** Whether somebody is signed in and the core has started for them. Until then, what comes waits for the home screen. */
export function isAppReady(): boolean {
  return webstore.WebStoreFactory.getSessionStore().get(Constants.BOOTSTRAP_COMPLETE_FLAG) === 'yes';
}
