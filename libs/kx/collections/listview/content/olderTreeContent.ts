/*
 * Imports an adapter for the tree source on demand and passes the adapted provider to an inner
 * tree handler, which then does the work. Until that handler exists, readiness, group checks and
 * expansion answer false and the provider is undefined; afterwards they are forwarded. One abort
 * signal covers the whole lifetime: it stops a load that finishes too late and destroys the
 * adapter.
 */
import { Logger } from '../../../kernel/logger.ts';
import type { Item, TreeDataProvider } from '../../../providers/contract.ts';
import type { TreeSource } from '../../../providers/older/treeContract.ts';
import type { ListItem } from '../listItems.ts';
import type { ContentHandler, ContentOwner } from './contentHandler.ts';
import { TreeDataProviderContentHandler } from './treeContent.ts';

/**
 * Shows the rows of a tree source, the predecessor of tree data providers. Loads the adapter on demand, because few
 * applications use tree sources.
 */
export class OlderTreeContentHandler implements ContentHandler {
  readonly isHierarchical = true;
  readonly hasMore = false;
  readonly #ended = new AbortController();
  #content: TreeDataProviderContentHandler | undefined;

  constructor(
    private readonly source: TreeSource,
    private readonly owner: ContentOwner,
    private readonly adapt = (provider: TreeDataProvider): TreeDataProvider => provider,
  ) {}

  get isReady(): boolean {
    return this.#content?.isReady ?? false;
  }

  get provider(): TreeDataProvider | undefined {
    return this.#content?.provider;
  }

  isGroup(row: Item): boolean {
    return this.#content?.isGroup(row) ?? false;
  }

  start(): void {
    void this.owner.host.tasks.run('loading the adapter for legacy tree sources', () => this.#load());
  }

  checkViewport(): void {}

  async expand(group: ListItem): Promise<boolean> {
    return (await this.#content?.expand(group)) ?? false;
  }

  destroy(): void {
    this.#ended.abort();
    this.#content?.destroy();
  }

  /**
   * If loading fails, the inner handler stays unset, so the last line does nothing and a retry
   * runs the whole load again.
   */
  async #load(): Promise<void> {
    const { signal } = this.#ended;
    const hideLoading = this.owner.showLoading();
    try {
      const { TreeDataProviderAdapter } = await import('../../../providers/older/treeDataProviderAdapter.ts');
      if (signal.aborted) return;
      const adapter = new TreeDataProviderAdapter(this.source);
      // Has to follow the aborted check, because a listener added to an already aborted signal is
      // never called.
      signal.addEventListener('abort', () => adapter.destroy());
      this.#content = new TreeDataProviderContentHandler(this.adapt(adapter), this.owner);
    } catch (reason) {
      // The finally block would run only after the failure is shown, so loading ends here first.
      hideLoading();
      Logger.error('Failed to show a legacy tree source:', reason);
      if (!signal.aborted) this.owner.showFailure(() => this.start());
    } finally {
      hideLoading();
    }
    this.#content?.start();
  }
}
