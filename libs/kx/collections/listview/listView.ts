import type { ElementOf } from '../../elements/element.ts';
import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import { TableDataSource } from '../../providers/older/tableDataSource.ts';
import { TableDataSourceAdapter } from '../../providers/older/tableDataSourceAdapter.ts';
import { BaseComponent, type SubIdLocator } from '../../widget/baseComponent.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { BusyTasks } from '../common/busyTasks.ts';
import { animateItem } from './animations.ts';
import type { ContentHandler, ContentOwner } from './content/contentHandler.ts';
import { IteratingDataProviderContentHandler } from './content/iteratingContent.ts';
import { StaticContentHandler } from './content/staticContent.ts';
import { TreeDataProviderContentHandler } from './content/treeContent.ts';
import { CurrentItem } from './currentItem.ts';
import { EmptyItem } from './emptyItem.ts';
import { Expansion } from './expansion.ts';
import { Feedback } from './feedback.ts';
import { ItemFactory } from './itemFactory.ts';
import type { ListHost } from './listHost.ts';
import { ListInput } from './listInput.ts';
import { ListItemMaker } from './listItemMaker.ts';
import { ListItems } from './listItems.ts';
import { ListSelection } from './listSelection.ts';
import { kxListView, type ListViewOptions } from './options.ts';
import { findScroller } from './scroller.ts';
import './listView.css';

declare global {
  interface HTMLElementTagNameMap {
    'kx-list-view': ElementOf<typeof kxListView, ListView>;
  }
}

/** Options that the list takes over as it stands. All others have it made anew. */
const followed: readonly string[] = [
  'currentItem',
  'selected',
  'selection',
  'selectionMode',
  'selectionRequired',
  'firstSelectedItem',
  'expanded',
  'gridlines',
  'scrollPosition',
  'disabled',
  'contextMenu',
];

/** Rows of data or of markup, in a list or as cards, which the user goes through, selects, opens and closes. */
export class ListView extends BaseComponent<ListViewOptions> {
  static override readonly widgetName: string = 'kxListView';
  static override readonly defaults: object = kxListView.defaults;

  readonly #root = this.host?.element ?? document.createElement('div');
  readonly #host: ListHost = {
    root: this.#root,
    list: this.element,
    items: new ListItems(this.element),
    tasks: new BusyTasks(this.element),
    read: (name) => this.option(name),
    write: (values, originalEvent, extraData = {}) => {
      this.option(values, { _context: { internalSet: true, originalEvent, extraData } });
    },
    tell: (type, event, detail) => this._trigger(type, event, detail),
    translate: (key, ...parameters) => this.getTranslatedString(key, ...parameters),
    animate: (element, action, effect) => {
      const component = {
        _trigger: (type: string, event: Event | null, detail: object) => this._trigger(type, event, detail),
      };
      return animateItem(element, action, effect, { scroller: this.#scroller, component });
    },
  };
  readonly #selection = new ListSelection(this.#host);
  readonly #current = new CurrentItem(this.#host);
  readonly #expansion = new Expansion(this.#host, () => this.#content);
  readonly #feedback = new Feedback(this.#host);
  readonly #emptyItem = new EmptyItem(this.#host);
  readonly #factory = new ItemFactory(this.#host, this._IsCustomElement());
  readonly #maker = new ListItemMaker(this.#host, this.#factory, {
    current: this.#current,
    selection: this.#selection,
    expansion: this.#expansion,
  });
  readonly #input = new ListInput(this.#host, {
    current: this.#current,
    selection: this.#selection,
    expansion: this.#expansion,
    reveal: ({ item }) => item.focusElement.scrollIntoView({ block: 'nearest' }),
    isReady: () => this.#content?.isReady ?? true,
  });
  #content: ContentHandler | undefined;
  /** Whether the items on show are rows of data. */
  #hasRows = false;
  #isRefreshing = false;

  override widget(): HTMLElement {
    return this.#root;
  }

  override GetFocusElement(): HTMLElement {
    return this.#current.tabStop;
  }

  /** Takes over what changed in the options or in the markup, as if the list were new. */
  override refresh(): void {
    super.refresh();
    this.#endContent();
    this.#startContent();
  }

  scrollToItem({ key }: { readonly key: unknown }): void {
    this.#host.items.get(key)?.focusElement.scrollIntoView({ block: 'nearest' });
  }

  /** Tells which item a node stands in. */
  getContextByNode(node: Node): SubIdLocator | null {
    const item = this.#host.items.at(node);
    if (!item || item.key === undefined) return null;
    const index = this.#host.items.siblingsOf(item).indexOf(item);
    const parent = item.parent && { parent: item.parent.element };
    return { subId: 'kx-listview-item', key: item.key, index, ...parent, group: item.children !== undefined };
  }

  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    if (!locator?.subId) return this.element;
    const item = this.#host.items.get(locator.key);
    if (locator.subId === 'kx-listview-item') return item?.element ?? null;
    const isIcon = locator.subId === 'kx-listview-disclosure' || locator.subId === 'kx-listview-icon';
    return (isIcon && item?.content.querySelector('.kx-clickable-icon-nocontext')) || null;
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { element } = this;
    if (!this.host) {
      element.before(this.#root);
      this.#root.append(element);
    }
    this.#root.classList.add('kx-listview', 'kx-component');
    element.classList.add('kx-listview-element');
    this.#feedback.attach();
    this.#current.listen(this.ended);
    this.#input.listen(this.ended);
    this.#selection.follow(this.#selection.keys === kxListView.defaults.selected ? 'selection' : 'selected');
    this.#showGridlines();
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    this.#startContent();
  }

  protected override _ReleaseResources(): void {
    this.#endContent();
    super._ReleaseResources();
  }

  /** A list that only moves keeps its rows. */
  protected override _VerifyConnectedForSetup(): boolean {
    return true;
  }

  override destroy(): void {
    super.destroy();
    this.#feedback.destroy();
    this.#root.replaceWith(this.element);
  }

  protected override _setOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    super._setOptions(values, flags);
    const names = values.map(([name]) => name);
    if (!names.every((name) => followed.includes(name))) this.#refreshSoon();
    else for (const name of names) this.#follow(name);
  }

  #follow(name: string): void {
    if (name === 'expanded') this.#expansion.follow();
    else if (name === 'currentItem') this.#current.follow();
    else if (name === 'selected' || name === 'selection') this.#selection.follow(name);
    else if (name === 'selectionMode' || name === 'selectionRequired') this.#selection.follow('selected');
    else if (name === 'gridlines') this.#showGridlines();
  }

  /** Pages often set several properties one after the other. */
  #refreshSoon(): void {
    if (this.#isRefreshing) return;
    this.#isRefreshing = true;
    const end = this.#host.tasks.begin('refreshing');
    queueMicrotask(() => {
      this.#isRefreshing = false;
      try {
        if (!this.resources.aborted) this.refresh();
      } finally {
        end();
      }
    });
  }

  get #scroller(): HTMLElement {
    return findScroller(this.#root, this.option('scrollPolicyOptions')?.scroller);
  }

  #startContent(): void {
    const content = this.#createContent(this.option('data'));
    this.#content = content;
    const role = this._IsCustomElement() ? ['grid', 'treegrid'] : ['listbox', 'tree'];
    this.element.role = role[Number(content?.isHierarchical ?? false)] ?? null;
    this.#root.classList.toggle('kx-listview-card-layout', this.option('display') === 'card');
    this.#root.classList.toggle('kx-listview-sticky-headers', this.option('groupHeaderPosition') === 'sticky');
    content?.start();
  }

  #endContent(): void {
    this.#content?.destroy();
    this.#content = undefined;
  }

  #createContent(data: unknown): ContentHandler | undefined {
    if (data === null) {
      // What is left of data is no markup.
      if (this.#hasRows) this.#maker.clear(this.element);
      this.#hasRows = false;
      return new StaticContentHandler(this.#contentOwner);
    }
    if (data instanceof TableDataSource) {
      return new IteratingDataProviderContentHandler(new TableDataSourceAdapter(data), this.#contentOwner);
    }
    if (DataProviderFeatureChecker.isTreeDataProvider(data)) {
      return new TreeDataProviderContentHandler(data, this.#contentOwner);
    }
    if (DataProviderFeatureChecker.isDataProvider(data)) {
      return new IteratingDataProviderContentHandler(data, this.#contentOwner);
    }
    reportError(new Error('Invalid data or missing module'));
    return undefined;
  }

  get #contentOwner(): ContentOwner {
    return {
      host: this.#host,
      maker: this.#maker,
      scroller: this.#scroller,
      prepare: () => this.#factory.prepare(),
      getScrollToKey: async () => undefined,
      handleRefresh: () => {},
      handleRendered: () => this.#handleRendered(),
      showLoading: () => this.#feedback.showLoading(),
      showLoadingIn: (list) => this.#feedback.showLoadingIn(list),
      reopen: (group) => this.#expansion.reopen(group),
      showFailure: (retry) => this.#feedback.showFailure(retry),
    };
  }

  #handleRendered(): void {
    this.#hasRows = this.option('data') !== null;
    this.#emptyItem.show(this.#hasRows && this.#host.items.shown.length === 0);
    const hasMore = this.#content?.hasMore ?? false;
    this.#feedback.showMore(hasMore);
    this.#current.resume(!hasMore);
    this.#selection.settle();
  }

  #showGridlines(): void {
    const { item, top, bottom } = this.option('gridlines') ?? {};
    const { classList } = this.#root;
    classList.toggle('kx-listview-gridlines-hidden', item === 'hidden');
    classList.toggle('gridline-top-hidden', top === 'hidden');
    classList.toggle('gridline-bottom-hidden', bottom === 'hidden');
  }
}

defineWidget(kxListView, ListView);
_registerLegacyNamespaceProp('_kxListView', ListView);
