import type { Json } from 'platform';
import { webstore } from 'vkcore';

/** Where both screens keep them: the settings for good, the developer settings for one run. */
const storeKey = 'dev_settings';

type DeveloperSettings = Readonly<Record<string, Json>>;

const isSettings = (value: Json): value is DeveloperSettings =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** What was chosen for this run counts more. The start of the core empties that store, so read it before. */
export function readDeveloperSettings(): DeveloperSettings {
  const { getLocalStore, getSessionStore } = webstore.WebStoreFactory;
  const chosen = [getLocalStore(), getSessionStore()].map((store) => store.get(storeKey));
  return Object.assign({}, ...chosen.filter(isSettings));
}
