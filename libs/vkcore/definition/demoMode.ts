import { Constants } from '../constants/index.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/** Whether the app shows packaged data to a user who tries it out. It then sends no requests to a server. */
export function isInDemoMode(): boolean {
  return WebStoreFactory.getLocalStore().get(Constants.IN_DEMO_MODE) === 'true';
}

/** Whether records can be read from the server. */
export async function isRemoteFetchEnabled(): Promise<boolean> {
  return !isInDemoMode();
}
