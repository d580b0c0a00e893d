import type { TreeDataProvider } from '../../providers/contract.ts';
import type { TreeSource } from '../../providers/older/treeContract.ts';

/** Shows a tree source, which is older than data providers, as one of them until the signal aborts. Few pages have any. */
export async function adaptOlderTree(source: TreeSource, signal: AbortSignal): Promise<TreeDataProvider> {
  const { TreeDataProviderAdapter } = await import('../../providers/older/treeDataProviderAdapter.ts');
  const adapter = new TreeDataProviderAdapter(source);
  signal.addEventListener('abort', () => adapter.destroy());
  return adapter;
}
