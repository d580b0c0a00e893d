import { Hook } from '../../runtime/hook.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';

const CREATE = 'createConversationEnabled';
const RELEVANT = 'userRelevantSearchEnabled';

const read = (key: string) => WebStoreFactory.getLocalStore().get(key) === true;
const write = (key: string, isOn: boolean) => WebStoreFactory.getLocalStore().set(key, isOn);

/** Types of records that can be created field by field in the talk. */
export const conversationalResources = new Hook<() => readonly string[]>(() => []);

/** The assistant's channel sends its switches with each answer. What it leaves out is off. */
export const setEnableCreateConversation = (isOn: boolean): void => write(CREATE, isOn);
export const setEnableUserRelevantSearch = (isOn: boolean): void => write(RELEVANT, isOn);

export const isConversationCreateEnabled = (resource?: string): boolean =>
  read(CREATE) && (resource === undefined || conversationalResources.current().includes(resource));

/** Whether searches look first among the records that have to do with the user. */
export const isUserRelevantSearchEnabled = (): boolean => read(RELEVANT);
