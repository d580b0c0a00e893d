import { services } from 'vkcore';

/**
 * Stored lists of card keys. For "emptyCards", the server's latest answer was empty. For "completeCards", it contained
 * all records.
 */
export type ListName =
  'hiddenCards' | 'reorderedList' | 'emptyCards' | 'completeCards' | 'hiddenReports' | 'reorderedReports';

const preferences = () => services.LocalStoreUserPreferencesProvider.getInstance();

export function readList(name: ListName): readonly string[] {
  const list = preferences().getPreference(name);
  return Array.isArray(list) ? list.filter((key) => typeof key === 'string') : [];
}

export function storeList(name: ListName, keys: readonly string[]): void {
  preferences().setPreference(name, [...keys]);
}

export const withKey = (keys: readonly string[], key: string, shouldContain: boolean): readonly string[] =>
  shouldContain ? [...new Set([...keys, key])] : keys.filter((other) => other !== key);
