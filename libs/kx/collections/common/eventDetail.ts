import { Logger } from '../../kernel/logger.ts';
import type { DataProvider } from '../../providers/contract.ts';
import type { AdditionPart } from '../../providers/events.ts';
import { filterPart } from '../../providers/mutationParts.ts';

const errorPrefix = 'Error fetching event detail due to fetchByKeys: ';

/**
 * Looks up the rows of an event that contains only their keys. Leaves out rows that the provider no longer has. If the
 * lookup fails, logs an error and returns undefined.
 */
export async function getEventDetail<Part extends AdditionPart>(
  provider: Pick<DataProvider, 'fetchByKeys' | 'getCapability'>,
  detail: Part,
): Promise<Part | undefined> {
  if (detail.data && detail.metadata) return detail;
  if (provider.getCapability('fetchByKeys')?.implementation !== 'lookup') {
    Logger.error(`${errorPrefix}capability`);
    return undefined;
  }
  try {
    const { results } = await provider.fetchByKeys({ keys: detail.keys, scope: 'global' });
    const existing = filterPart(detail, (key) => results.has(key));
    if (!existing) return { ...detail, keys: new Set(), data: [], metadata: [], indexes: undefined };
    const items = [...existing.keys].flatMap((key) => results.get(key) ?? []);
    return { ...existing, data: items.map(({ data }) => data), metadata: items.map(({ metadata }) => metadata) };
  } catch (reason) {
    Logger.error(errorPrefix, reason);
    return undefined;
  }
}
