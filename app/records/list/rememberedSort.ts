import { log, services } from 'vkcore';
import {
  SELECTED_SAVED_SEARCH_SORT_ATTRIBUTE as attributeKey,
  SELECTED_SAVED_SEARCH_SORT_DIRECTION as directionKey,
} from '../../vocabulary/constants.ts';
import type { Sort } from './listSort.ts';

// Remembers the last sort order of each list. The scope is a saved search, or anything else that identifies the list.

const preferences = () => services.LocalStoreUserPreferencesProvider.getInstance();

export function readRememberedSort(scope: string): Sort | undefined {
  try {
    const { [scope + attributeKey]: attribute, [scope + directionKey]: direction } = preferences().getPreferences();
    // Phones may still have the text "undefined" stored instead of a missing value.
    if (typeof attribute !== 'string' || attribute === '' || attribute === 'undefined') return undefined;
    return { attribute, direction: direction === 'descending' ? direction : 'ascending' };
  } catch (error) {
    log.VKCoreLogger.getLogger().error('Failed to read the last sort order of a list: ', error);
    return undefined;
  }
}

export function rememberSort(scope: string, { attribute, direction }: Sort): void {
  const remembered = readRememberedSort(scope);
  if (remembered?.attribute === attribute && remembered.direction === direction) return;
  const sort = { [scope + attributeKey]: attribute, [scope + directionKey]: direction };
  preferences().updatePreferences({ ...preferences().getPreferences(), ...sort });
}
