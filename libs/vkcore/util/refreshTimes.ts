import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

const dayLength = 24 * 60 * 60 * 1000;

export function setCurrentTimeToFlag(key: string): void {
  WebStoreFactory.getLocalStore().set(key, Date.now());
}

/** Whether at least this many days have passed since the time stored under the key. True if none is stored. */
export function shouldRefreshOrSync(key: string, days: number): boolean {
  return Date.now() - Number(WebStoreFactory.getLocalStore().get(key)) >= days * dayLength;
}
