import type { Json } from 'platform';
import { webstore } from 'vkcore';

/** Key of the settings in both stores. The local store keeps them permanently, the session store for one run. */
const storeKey = 'dev_settings';

type DeveloperSettings = Readonly<Record<string, Json>>;

export const isRecord = (value: Json | undefined): value is DeveloperSettings =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const { getLocalStore, getSessionStore } = webstore.WebStoreFactory;

const read = (store: { get(key: string): Json }): DeveloperSettings => {
  const value = store.get(storeKey);
  return isRecord(value) ? value : {};
};

/** Settings for this run take precedence. Must be called before the core starts, because the core clears them. */
export function readDeveloperSettings(): DeveloperSettings {
  return { ...readKeptDeveloperSettings(), ...read(getSessionStore()) };
}

/** Whether a feature is on, which it is unless developers have switched it off. */
export const isFeatureEnabled = (name: string): boolean => readDeveloperSettings()[name] !== false;

export const readKeptDeveloperSettings = (): DeveloperSettings => read(getLocalStore());

export const keepDeveloperSettings = (settings: DeveloperSettings): void => getLocalStore().set(storeKey, settings);

export const useDeveloperSettingsOnce = (settings: DeveloperSettings): void =>
  getSessionStore().set(storeKey, settings);
