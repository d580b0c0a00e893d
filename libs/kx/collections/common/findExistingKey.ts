import type { DataProvider } from '../../providers/contract.ts';
import { setOfKeys } from '../../providers/keys/collections.ts';

/** Returns the key if the provider has its row. Undefined if not, or if the provider can't tell. */
export async function findExistingKey(provider: DataProvider, key: unknown): Promise<unknown> {
  if (key === undefined || key === null) return undefined;
  try {
    const { results } = await provider.containsKeys({ keys: setOfKeys([key]) });
    return results.size > 0 ? key : undefined;
  } catch {
    return undefined;
  }
}
