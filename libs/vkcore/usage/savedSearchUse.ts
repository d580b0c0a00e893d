/*
 * Keeps the uses of saved searches as one list under a single local-store key. Both ways to change
 * it go through `change`, which reads the list, replaces the entry with the same resource and id,
 * and writes everything back.
 */
import { Constants } from '../constants/index.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/**
 * When the user last opened a saved search, and how often they opened it since its records were last downloaded ahead
 * of time.
 */
export type SavedSearchUse = Readonly<{ resource: string; id: string; time: number; count: number }>;

export function getSavedSearchUses(): readonly SavedSearchUse[] {
  const uses = WebStoreFactory.getLocalStore().get(Constants.SAVED_SEARCH_USE_KEY);
  // A missing value, or one that isn't a list, counts as no uses.
  return Array.isArray(uses) ? uses : [];
}

function change(
  resource: string,
  id: string,
  update: (use?: SavedSearchUse) => Pick<SavedSearchUse, 'time' | 'count'>,
) {
  const uses = getSavedSearchUses();
  const current = uses.find((use) => use.resource === resource && use.id === id);
  const others = uses.filter((use) => use !== current);
  WebStoreFactory.getLocalStore().set(Constants.SAVED_SEARCH_USE_KEY, [
    ...others,
    { resource, id, ...update(current) },
  ]);
}

export const countSavedSearchAccess = (resource: string, id: string): void =>
  change(resource, id, (use) => ({ time: Date.now(), count: (use?.count ?? 0) + 1 }));

/**
 * Keeps the time of the last opening. A search without an entry gets one with time 0 and count 0.
 */
export const resetSavedSearchAccessCount = (resource: string, id: string): void =>
  change(resource, id, (use) => ({ time: use?.time ?? 0, count: 0 }));
