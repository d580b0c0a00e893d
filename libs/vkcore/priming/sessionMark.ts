import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/** Session key that allows priming to continue. It's deleted with the rest of the session when the user signs out. */
const sessionKey = 'priming';

export const markSession = (): void => WebStoreFactory.getSessionStore().set(sessionKey, true);
export const unmarkSession = (): void => WebStoreFactory.getSessionStore().delete(sessionKey);
export const isSameSession = (): boolean => WebStoreFactory.getSessionStore().get(sessionKey) === true;
