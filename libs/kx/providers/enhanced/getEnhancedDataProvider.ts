/*
 * Adds missing capabilities to a provider by wrapping it, at most once for caching and once for
 * event filtering. Capabilities are read from the given provider, and trees keep their method for
 * child rows.
 */
import type { DataProvider } from '../contract.ts';
import { DataProviderFeatureChecker } from '../featureChecker.ts';
import { CachingDataProvider } from './cachingDataProvider.ts';
import { EventFilteringProvider } from './eventFilter.ts';

export interface EnhancementConfiguration {
  readonly fetchFirst?: { readonly caching?: 'visitedByCurrentIterator' };
  readonly eventFiltering?: { readonly type: 'iterator' };
}

/** Returns a provider with the configured capabilities. This is the given one if it already has them all. */
export function getEnhancedDataProvider<Key, Row>(
  provider: DataProvider<Key, Row>,
  { fetchFirst, eventFiltering }: EnhancementConfiguration,
): DataProvider<Key, Row> {
  let enhanced = provider;
  const caching = provider.getCapability('fetchFirst')?.caching ?? 'none';
  if (fetchFirst?.caching && caching === 'none') enhanced = new CachingDataProvider(enhanced);
  // Goes around the cache, not inside it. The cache thus sees every mutation, even one that the
  // filter withholds from listeners, and can drop outdated rows.
  if (eventFiltering && !provider.getCapability('eventFiltering')) enhanced = new EventFilteringProvider(enhanced);
  if (enhanced === provider || !DataProviderFeatureChecker.isTreeDataProvider(provider)) return enhanced;
  return Object.assign(enhanced, {
    // Children come from the given provider as they are, without the wrappers.
    getChildDataProvider: (parentKey: Key) => provider.getChildDataProvider(parentKey),
  });
}
