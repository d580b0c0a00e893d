import { services } from 'vkcore';

/** What the page remembers of its cards, by their keys. "emptyCards": those for which the server last found nothing. */
type ListName = 'hiddenCards' | 'reorderedList' | 'emptyCards';

const preferences = () => services.LocalStoreUserPreferencesProvider.getInstance();

export function readList(name: ListName): readonly string[] {
  const list = preferences().getPreference(name);
  return Array.isArray(list) ? list.filter((key) => typeof key === 'string') : [];
}

export function storeList(name: ListName, keys: readonly string[]): void {
  preferences().setPreference(name, [...keys]);
}

export const withKey = (keys: readonly string[], key: string, isIn: boolean): readonly string[] =>
  isIn ? [...new Set([...keys, key])] : keys.filter((other) => other !== key);
