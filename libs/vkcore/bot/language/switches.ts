import { Hook } from '../../runtime/hook.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';

const CREATE = 'createConversationEnabled';
const RELEVANT = 'userRelevantSearchEnabled';

const read = (key: string) => WebStoreFactory.getLocalStore().get(key) === true;
const write = (key: string, isOn: boolean) => WebStoreFactory.getLocalStore().set(key, isOn);

/** Object types that can be created field by field in a conversation. */
export const conversationalResources = new Hook<() => readonly string[]>(() => []);

/** The assistant's channel sends these settings with each answer. Missing ones are off. */
export const setEnableCreateConversation = (isOn: boolean): void => write(CREATE, isOn);
export const setEnableUserRelevantSearch = (isOn: boolean): void => write(RELEVANT, isOn);

export const isConversationCreateEnabled = (resource?: string): boolean =>
  read(CREATE) && (resource === undefined || conversationalResources.current().includes(resource));

/** Whether searches first look for records that are relevant to the user. */
export const isUserRelevantSearchEnabled = (): boolean => read(RELEVANT);
