import { log, services } from 'vkcore';
import { Constants } from '../../vocabulary/index.ts';
import type { Sort } from './listSort.ts';

// The order that a list had last. Its scope is a saved search, or whatever else tells the list from others.

const { SELECTED_SAVED_SEARCH_SORT_ATTRIBUTE: attributeKey, SELECTED_SAVED_SEARCH_SORT_DIRECTION: directionKey } =
  Constants;

const preferences = () => services.LocalStoreUserPreferencesProvider.getInstance();

export function readRememberedSort(scope: string): Sort | undefined {
  try {
    const { [scope + attributeKey]: attribute, [scope + directionKey]: direction } = preferences().getPreferences();
    // Phones may still hold a missing value as this text.
    if (typeof attribute !== 'string' || attribute === '' || attribute === 'undefined') return undefined;
    return { attribute, direction: direction === 'descending' ? direction : 'ascending' };
  } catch (error) {
    log.VKCoreLogger.getLogger().error('The order of a list could not be recalled: ', error);
    return undefined;
  }
}

export function rememberSort(scope: string, { attribute, direction }: Sort): void {
  const known = readRememberedSort(scope);
  if (known?.attribute === attribute && known.direction === direction) return;
  const sort = { [scope + attributeKey]: attribute, [scope + directionKey]: direction };
  preferences().updatePreferences({ ...preferences().getPreferences(), ...sort });
}
