import type { Json } from 'platform';
import { webstore } from 'vkcore';

/** Where both screens keep them: the settings for good, the developer settings for one run. */
const storeKey = 'dev_settings';

type DeveloperSettings = Readonly<Record<string, Json>>;

export const isRecord = (value: Json | undefined): value is DeveloperSettings =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const { getLocalStore, getSessionStore } = webstore.WebStoreFactory;

const read = (store: { get(key: string): Json }): DeveloperSettings => {
  const value = store.get(storeKey);
  return isRecord(value) ? value : {};
};

/** What was chosen for this run counts more. The start of the core empties that store, so read it before. */
export function readDeveloperSettings(): DeveloperSettings {
  return { ...readKeptDeveloperSettings(), ...read(getSessionStore()) };
}

/** For what is on unless developers have switched it off. */
export const isLeftOn = (name: string): boolean => readDeveloperSettings()[name] !== false;

export const readKeptDeveloperSettings = (): DeveloperSettings => read(getLocalStore());

export const keepDeveloperSettings = (settings: DeveloperSettings): void => getLocalStore().set(storeKey, settings);

export const useDeveloperSettingsOnce = (settings: DeveloperSettings): void =>
  getSessionStore().set(storeKey, settings);
