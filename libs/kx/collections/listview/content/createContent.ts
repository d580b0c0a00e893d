/*
 * Chooses the content handler that fits the kind of data a list is given. The checks run in order
 * and the first match wins. Older data sources are recognized by their class, and other providers
 * by what the feature checker finds.
 */
import { DataProviderFeatureChecker } from '../../../providers/featureChecker.ts';
import { TableDataSource } from '../../../providers/older/tableDataSource.ts';
import { TableDataSourceAdapter } from '../../../providers/older/tableDataSourceAdapter.ts';
import { TreeSource } from '../../../providers/older/treeContract.ts';
import type { ContentHandler, ContentOwner } from './contentHandler.ts';
import { IteratingDataProviderContentHandler } from './iteratingContent.ts';
import { OlderTreeContentHandler } from './olderTreeContent.ts';
import { StaticContentHandler } from './staticContent.ts';
import { TreeDataProviderContentHandler } from './treeContent.ts';

/**
 * Creates the content handler for some data, or for the markup inside the list if `data` is null. Undefined for
 * unsupported data.
 */
export function createContent(data: unknown, owner: ContentOwner): ContentHandler | undefined {
  if (data === null) return new StaticContentHandler(owner);
  if (data instanceof TableDataSource) {
    const adapter = new TableDataSourceAdapter(data);
    // The adapter is created here, so the handler gets a callback to destroy it.
    return new IteratingDataProviderContentHandler(adapter, owner, () => adapter.destroy());
  }
  if (data instanceof TreeSource) return new OlderTreeContentHandler(data, owner);
  // Comes before the general check, so a provider that passes both is shown as a tree.
  if (DataProviderFeatureChecker.isTreeDataProvider(data)) return new TreeDataProviderContentHandler(data, owner);
  if (DataProviderFeatureChecker.isDataProvider(data)) return new IteratingDataProviderContentHandler(data, owner);
  // Reports the error globally without throwing, so the caller goes on and must handle
  // `undefined`.
  reportError(new Error('Invalid data or missing module'));
  return undefined;
}
