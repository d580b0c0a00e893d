/*
 * Builds the tree widget from smaller parts that share one `#host` object, through which they read
 * and write options, find rows and fire events. `startContent` picks a content handler that suits
 * the data. That handler gets its callbacks from `#contentOwner`: `#getRowsToShow` checks and
 * limits the rows, and `#handleRendered` brings the selection, the current row and the scroll
 * position in line with what was drawn. Key presses and clicks go to `#input` unless the tree is
 * disabled. The order of the private fields matters, because later parts take earlier ones as
 * arguments.
 */
import { isForInputMethod } from 'vdom-components/utils';
import type { ElementOf } from '../../elements/element.ts';
import { isFormFieldTarget, isTypingIn } from '../../kernel/dom/isFormFieldTarget.ts';
import { Logger } from '../../kernel/logger.ts';
import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';
import type { Item, TreeDataProvider } from '../../providers/contract.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { AllKeySetImpl, KeySetImpl, KeySetUtils } from '../../providers/keys/keySet.ts';
import { TreeSource } from '../../providers/older/treeContract.ts';
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { Menu } from '../../widget/contextMenu/menu.ts';
import type { MenuGesture } from '../../widget/gestures/contextMenuGesture.ts';
import type { OptionFlags } from '../../widget/options/flags.ts';
import { isFromDefaultSelector } from '../common/dataCollectionUtils.ts';
import { animateItem } from '../listview/animations.ts';
import type { ContentHandler, ContentOwner, EndLoading } from '../listview/content/contentHandler.ts';
import { OlderTreeContentHandler } from '../listview/content/olderTreeContent.ts';
import { StaticContentHandler } from '../listview/content/staticContent.ts';
import { TreeDataProviderContentHandler } from '../listview/content/treeContent.ts';
import { CurrentItem } from '../listview/currentItem.ts';
import { EmptyItem } from '../listview/emptyItem.ts';
import { Expansion } from '../listview/expansion.ts';
import { Feedback } from '../listview/feedback.ts';
import { ItemsView } from '../listview/itemsView.ts';
import type { ListHost } from '../listview/listHost.ts';
import { ListItemMaker } from '../listview/listItemMaker.ts';
import { type ListItem, ListItems } from '../listview/listItems.ts';
import { ListScroll } from '../listview/listScroll.ts';
import type { OwnOptions, ScrollPosition } from '../listview/listViewOptions.ts';
import { findNearest, isInside } from '../listview/neighbours.ts';
import type { TreeNode } from './selectionComputer.ts';
import { TreeDnd } from './treeDnd.ts';
import { TreeInput } from './treeInput.ts';
import { findDisclosureIcon, itemClass, TreeItemFactory } from './treeItems.ts';
import { TreePresentation } from './treePresentation.ts';
import { TreeSelection } from './treeSelection.ts';
import { kxTreeView, type TreeViewOptions } from './treeViewOptions.ts';
import { WholeTree } from './wholeTree.ts';
import '../listview/listView.css';
import '../selector/selector.ts';
import './treeView.css';

/** Tells screen reader users which rows are loading, and when they have arrived. */
class TreeStatus {
  readonly #element = document.createElement('div');

  constructor(private readonly host: ListHost) {}

  attach(): void {
    this.#element.className = 'kx-helper-hidden-accessible';
    this.#element.role = 'status';
    // Screen readers announce a status region when its text changes while it is in the document.
    // It is therefore added empty, and `announceLoading` fills it in later.
    this.host.root.prepend(this.#element);
  }

  /**
   * Announces that the children of an item are loading, or all rows. Returns a function that calls `end` and announces
   * the result.
   */
  announceLoading(end: () => void, item?: ListItem): EndLoading {
    const { list, root } = this.host;
    // The text of the row can contain the word "chevron_right", which must not be read out:
    // "chevron_right Fruit" becomes "Fruit". A row without text gives an empty string, not the
    // fallback. The label of the list, or else the ID of the root, is used just when there is no
    // item.
    const nodeText = item?.content.textContent.replace('chevron_right', '').trim() ?? (list.ariaLabel || root.id);
    // The returned function can be called several times. `end` runs on each call, but the text
    // changes on the first one only, so a late call can't overwrite the message of another
    // loading.
    let hasEnded = false;
    this.#element.textContent = this.host.translate('retrievingDataAria', { nodeText });
    return (hasArrived) => {
      end();
      if (hasEnded) return;
      hasEnded = true;
      // If nothing has arrived, the text is cleared. Otherwise the message that rows are being
      // retrieved would stay in the page.
      this.#element.textContent = hasArrived ? this.host.translate('receivedDataAria', { nodeText }) : '';
    };
  }
}

/**
 * Gives the element its type wherever TypeScript looks up tag names, for example in
 * `document.createElement('kx-tree-view')`.
 */
declare global {
  interface HTMLElementTagNameMap {
    'kx-tree-view': ElementOf<typeof kxTreeView, TreeView>;
  }
}

/** Rows with child rows, from data or from markup. Users can expand, collapse and select them. */
export class TreeView extends ItemsView<TreeViewOptions> {
  static override readonly widgetName = 'kxTreeView';
  static override readonly defaults = kxTreeView.defaults;

  /**
   * Has to stay above the parts, which receive it in their constructors. Its functions refer to
   * parts that are created further down. This works because they read those fields when they are
   * called. Calling one of them before its part exists throws a TypeError.
   */
  readonly #host: ListHost = {
    root: this.root,
    list: this.element,
    items: new ListItems(this.element, (item) => this.#presentation.isShown(item), itemClass),
    tasks: this.tasks,
    isCustomElement: this._IsCustomElement(),
    getScroller: () => this.root,
    getPresentation: () => this.#presentation,
    // Turns undefined into null, so that callers have one value for a missing option. Other empty
    // values such as false, 0 or '' are passed on as they are.
    read: (name) => {
      const ownValue: OwnOptions[typeof name] = this.#listOptions[name];
      return ownValue === undefined ? null : ownValue;
    },
    // The tree has no option for the scroll position, so it is kept in a field, and a missing or
    // null position leaves the old one in place. `scrollTop` is taken out and dropped. What
    // remains is written as options, marked as an internal change and with the event that caused
    // it.
    write: ({ scrollPosition, scrollTop: _scrollTop, ...values }, originalEvent) => {
      this.#scrollPosition = scrollPosition ?? this.#scrollPosition;
      this.writeOptions(values, { _context: { internalSet: true, originalEvent } });
    },
    maySelect: () => true,
    focus: (item) => void this.#current.focus(item),
    emit: (type, event, detail) => this._trigger(type, event, detail),
    translate: (key, ...parameters) => this.getTranslatedString(key, ...parameters),
    animate: (element, action, effect) =>
      animateItem(element, action, effect, {
        scroller: this.root,
        trigger: (type, event, detail) => this._trigger(type, event, detail),
      }),
  };
  readonly #presentation = new TreePresentation(this.#host, () => this.#selection.handleOtherRows());
  readonly #current = new CurrentItem(this.#host);
  readonly #scroll = new ListScroll(
    this.#host,
    () => this.root,
    () => this.content,
  );
  /** An option in lists, but not in trees. */
  #scrollPosition: ScrollPosition | null = null;
  readonly #selection = new TreeSelection(this.#host, () => this.option('selectionMode') ?? 'none', this.ended);
  readonly #expansion = new Expansion(this.#host, () => this.content, {
    firesAllEvents: true,
    handleOpening: (group, event) => this.#current.focus(group, event),
    handleOpened: () => this.#current.returnToRemoved(),
    // Counterpart of the early return in `#resumeCurrent`. A current item that couldn't be resumed
    // while groups were opening gets another chance here, once the expansion has settled.
    handleSettled: () => {
      if (this.#current.isSuspended) this.#resumeCurrent();
    },
    handleClosed: (group) => this.#leaveGroup(group),
  });
  readonly #input = new TreeInput(this.#host, {
    current: this.#current,
    selection: this.#selection,
    expansion: this.#expansion,
  });
  readonly #factory = new TreeItemFactory(this.#host, {
    getData: () => this.option('data'),
    hasCheckboxes: () => this.#selection.isMultiple,
    handleCheckbox: (key, event) => this.#input.handleCheckbox(key, event),
  });
  /**
   * The maker gets a small object in place of the selection, because both of its methods have to
   * reach a second part. Updated rows are also marked as draggable, and the keys of removed rows
   * are taken out of the expansion as well as the selection.
   */
  protected override readonly maker = new ListItemMaker(this.#host, this.#factory, {
    current: this.#current,
    expansion: this.#expansion,
    selection: {
      updateItems: (items) => {
        this.#selection.updateItems(items);
        this.#dnd.markDraggable(items);
      },
      remove: (keys) => {
        this.#selection.remove(keys);
        this.#expansion.remove(keys);
      },
    },
    isGroup: (row) => this.content?.isGroup?.(row),
  });
  readonly #feedback = new Feedback(this.#host);
  readonly #emptyItem = new EmptyItem(this.#host);
  readonly #status = new TreeStatus(this.#host);
  /**
   * The last function finds the selected rows by the class on their elements, not by the option.
   * The result depends on what was last drawn, and leaves out selected keys that have no shown
   * row.
   */
  readonly #dnd = new TreeDnd(
    this.#host,
    () => this.option('dnd'),
    () => this.#host.items.shown.filter(({ element }) => element.classList.contains('kx-selected')),
  );
  /** Set only in the mode "leafOnly". */
  #wholeTree: WholeTree | undefined;
  /** Whether the selection has been adapted to the rows that were fetched last. */
  #isSelectionAdapted = false;
  /**
   * `disabled` needs no work when it changes, because the listeners in `_ComponentCreate` read it
   * again at each event.
   */
  protected override readonly optionHandlers = new Map([
    ['currentItem', () => this.#current.applyOption()],
    ['selected', () => this.#selection.applyOption('selected')],
    ['selection', () => this.#selection.applyOption('selection')],
    ['expanded', () => this.#expansion.applyOption()],
    ['dnd', () => this.#dnd.markDraggable(this.#host.items.all())],
    ['contextMenu', () => {}],
    ['disabled', () => {}],
  ]);

  override GetFocusElement(): HTMLElement {
    return this.#current.tabStop;
  }

  /** Describes the row that contains a node. */
  getContextByNode(node: Node): SubIdLocator | null {
    const item = this.#host.items.at(node);
    return item ? { ...this.#factory.describe(item), subId: itemClass } : null;
  }

  /**
   * Goes the opposite way to `getSubIdByNode`. Without a locator or sub ID the result is the root.
   * An unknown key or an unknown sub ID gives null.
   */
  override getNodeBySubId(locator: SubIdLocator | null): Node | null {
    if (!locator?.subId) return this.root;
    const item = this.#host.items.get(locator.key);
    if (!item) return null;
    if (locator.subId === 'kx-treeview-disclosure') return findDisclosureIcon(item);
    return locator.subId === itemClass ? item.content : null;
  }

  override getSubIdByNode(node: Node): SubIdLocator | null {
    const item = this.#host.items.at(node);
    // A node can belong to a row and still be outside the row's own content. It has no sub ID
    // then, although `getContextByNode` describes the row for it.
    if (!item?.content.contains(node)) return null;
    const subId = findDisclosureIcon(item)?.contains(node) ? 'kx-treeview-disclosure' : itemClass;
    return { subId, key: item.key };
  }

  /** Browsers scroll elements back to the top when they move within the page. */
  override _NotifyAttached(): void {
    super._NotifyAttached();
    this.#scroll.restore();
  }

  protected override _SetupResources(): void {
    super._SetupResources();
    this.#scroll.listen(this.resources);
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { element, ended } = this;
    this.root.classList.add('kx-treeview');
    element.classList.add('kx-treeview-list');
    element.role = 'tree';
    this.#status.attach();
    this.#feedback.attach(ended);
    this.#current.listen(ended);
    this.#dnd.listen(ended);
    const handleKey = (event: KeyboardEvent) => {
      // The order of the checks matters: keys that an input method is using must not reach
      // `#input`. The browser's default action is prevented only if `#input` has handled the key,
      // so other keys keep working as usual.
      if (!this.option('disabled') && !isForInputMethod(event) && this.#input.handleKey(event)) event.preventDefault();
    };
    const handleClick = (event: MouseEvent) => {
      if (!this.option('disabled')) this.#input.handleClick(event);
    };
    element.addEventListener('keydown', handleKey, { signal: ended });
    const clickHidden = (item: ListItem, event: PointerEvent) => {
      if (!this.option('disabled')) this.#selection.select(item, event);
    };
    this.#host.items.followPresses(clickHidden, ended);
    element.addEventListener('click', handleClick, { signal: ended });
    // `selected` and `selection` describe the same thing, so one has to win at the start. The
    // comparison is by identity with the shared default object: any other key set counts as set by
    // the application, even an empty one. If `selected` still is the default, `selection` is
    // applied.
    this.#selection.applyOption(this.#listOptions.selected === kxTreeView.defaults.selected ? 'selection' : 'selected');
  }

  protected override get _IsCurrentItemUnexpected(): boolean {
    return this.#current.isUnexpected;
  }

  /**
   * Opens the menu for the row under the pointer, or for the current one with the keyboard. There is no menu next to
   * the rows.
   */
  protected override _NotifyContextMenuGesture(_menu: Menu, event: MouseEvent, gesture: MenuGesture): void {
    // In text fields, users expect the browser's own menu, to copy and paste.
    if (isFormFieldTarget(event.target) && !isFromDefaultSelector(event)) return;
    const { items, list } = this.#host;
    const item = gesture === 'keyboard' ? this.#current.item : items.rowAt(event.target);
    // With the keyboard, the menu opens even if there is no current row. It is then placed at the
    // root and launched from the list. With the pointer, a row is required.
    if (!item && gesture !== 'keyboard') return;
    if (item) this.#current.focus(item, event);
    const position = { my: 'start top', at: 'start bottom', of: item?.content ?? this.root };
    this._OpenContextMenu(event, gesture, {
      launcher: item?.focusElement ?? list,
      ...(gesture === 'keyboard' && { position: position }),
    });
  }

  /**
   * Reduces the values before the base class gets them, so that a selection that the mode doesn't
   * allow isn't passed on. The names and the order of the pairs stay the same.
   */
  protected override _setOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    super._setOptions(
      values.map(([name, value]) => [name, this.#normalizeSelection(name, value)]),
      flags,
    );
  }

  /** Options for the parts that the tree shares with the list view. */
  get #listOptions(): OwnOptions {
    return {
      data: this.option('data'),
      item: this.option('item'),
      selected: this.option('selected'),
      selection: this.option('selection'),
      expanded: this.option('expanded'),
      currentItem: this.option('currentItem'),
      scrollPosition: this.#scrollPosition,
    };
  }

  /** Reduces a selection that the application sets to what the selection mode allows. */
  #normalizeSelection(name: string, value: unknown): unknown {
    if (name === 'selected' && (value instanceof KeySetImpl || value instanceof AllKeySetImpl)) {
      return this.#selection.normalize(value);
    }
    if (name !== 'selection' || !Array.isArray(value)) return value;
    // The selection works with key sets, so the array is converted, reduced and converted back.
    // Values that are neither an array nor a key set have been returned unchanged above.
    return KeySetUtils.toArray(this.#selection.normalize(KeySetUtils.toKeySet(value)));
  }

  protected override startContent(): void {
    const data = this.option('data');
    this.#prepareForRows();
    this.#selection.startNewRange();
    // `#createContent` sets this again for "leafOnly" only. An old value left here would make
    // `#getNodes` return the keys of the previous data.
    this.#wholeTree = undefined;
    // The new data may have the row in which the user is typing.
    const mayKeepRows = DataProviderFeatureChecker.isTreeDataProvider(data) && isTypingIn(this.element);
    // The position has to be stored before `dropRows` empties the list and the scroll offset is
    // lost. While the user is typing in a row from data, both steps are skipped. Rows that came
    // from markup are dropped without storing a position.
    if (this.hasRows && !mayKeepRows) this.#scroll.keepPosition();
    if (!(this.hasRows && mayKeepRows)) this.dropRows();
    // Null data means that the rows come from the markup. The field is false then, and
    // `#handleRendered` doesn't show the empty item.
    this.hasRows = data !== null;
    this.content = this.#createContent(data);
    this.content?.start();
  }

  #createContent(data: unknown): ContentHandler | undefined {
    const owner = this.#contentOwner;
    // Stores the wrapper as well as returning it, because `#handleRendered` needs the same object
    // to look up descendants. In the other modes the provider is used directly, and children
    // aren't fetched in advance.
    const adapt = (provider: TreeDataProvider): TreeDataProvider => {
      if (this.option('selectionMode') !== 'leafOnly') return provider;
      this.#wholeTree = new WholeTree(provider);
      return this.#wholeTree;
    };
    if (data === null) return new StaticContentHandler(owner);
    if (data instanceof TreeSource) return new OlderTreeContentHandler(data, owner, adapt);
    if (DataProviderFeatureChecker.isTreeDataProvider(data)) {
      return new TreeDataProviderContentHandler(adapt(data), owner);
    }
    // Reports the error without throwing, so the caller continues. `content` stays undefined,
    // which is why it is accessed with `?.` elsewhere.
    reportError(new Error('Invalid data or missing module'));
    return undefined;
  }

  get #contentOwner(): ContentOwner {
    return {
      host: this.#host,
      maker: this.maker,
      scroller: this.root,
      getRowsToShow: (rows, list) => this.#getRowsToShow(rows, list),
      prepare: () => this.#factory.prepare(),
      getScrollToKey: async () => undefined,
      // Clears the flag so that the selection is adapted once more when the refreshed rows have
      // been drawn.
      handleRefresh: () => this.#prepareForRows(),
      handleRendered: () => this.#handleRendered(),
      showLoading: () => this.#status.announceLoading(this.#feedback.showLoading()),
      // The indicator is shown right away, and the function that ends it is passed on to the
      // status. The list lies inside the row of its parent, so looking up the list gives the row
      // whose name is announced.
      showLoadingIn: (list) =>
        this.#status.announceLoading(this.#feedback.showLoadingIn(list), this.#host.items.at(list)),
      reopen: (group) => this.#expansion.reopen(group),
      showFailureOf: (group) => this.#feedback.showFailureOf(group, () => void this.#expansion.expand(group)),
      showFailure: (retry) => this.#feedback.showFailure(retry),
      handleEmptied: ({ key }) => this.#expansion.remove([key]),
    };
  }

  /**
   * Returns the rows to show, up to the maximum number. Throws if several have the same key, because they couldn't be
   * told apart.
   */
  #getRowsToShow(rows: readonly Item[], list: HTMLElement): readonly Item[] {
    // Keys have to be unique in the whole tree, not just below one parent. With the keys 1, 2, 2
    // the third row throws. A key that is already shown is accepted inside `list`, as happens when
    // its rows are fetched again, but not in another branch.
    const keys = new KeyAwareSet<unknown>();
    for (const { metadata } of rows) {
      const { key } = metadata;
      const existing = this.#host.items.get(key);
      if (keys.has(key) || (existing && !list.contains(existing.element))) {
        throw new Error(`Kestrix TreeView nodes should not have duplicated keys: ${key}`);
      }
      keys.add(key);
    }
    // A maximum of 0, or none, means no limit. With 500, a parent with 501 rows shows the first
    // 500 and logs a warning, while exactly 500 rows are returned as they are. Duplicates have
    // been checked before, so one beyond the limit throws too.
    const { maxCount } = this.option('scrollPolicyOptions') ?? {};
    if (!maxCount || rows.length <= maxCount) return rows;
    Logger.warn(`Only the first ${maxCount} of ${rows.length} rows are shown.`);
    return rows.slice(0, maxCount);
  }

  #prepareForRows(): void {
    this.#isSelectionAdapted = false;
  }

  #handleRendered(): void {
    const { items } = this.#host;
    this.#emptyItem.show(this.hasRows && items.isEmpty);
    // Adapting happens once for each fetch, not each time that a group is drawn. The flag is set
    // before the call, so that a render caused by it doesn't adapt again.
    if (!this.#isSelectionAdapted) {
      this.#isSelectionAdapted = true;
      this.#selection.adaptToRows(
        this.option('selectionMode') === 'leafOnly' ? this.#getNodes() : undefined,
        this.#wholeTree,
      );
    }
    this.#selection.handleOtherRows();
    this.#resumeCurrent();
    this.#scroll.resume();
  }

  #resumeCurrent(): void {
    // The current item may be in a group that is still being opened.
    if (this.#expansion.isBusy && this.#current.isSuspended) return;
    this.#current.resume(true);
    // If there still is no current item, the first shown row that can have the focus takes its
    // place, and its key is written to the option. If no row qualifies, the option stays as it is.
    const first = this.#current.item ? undefined : this.#host.items.shown.find(({ isFocusable }) => isFocusable);
    if (first) {
      this.#current.show(first);
      this.#host.write({ currentItem: first.key });
    }
  }

  #getNodes(): readonly TreeNode[] {
    if (this.#wholeTree) return this.#wholeTree.nodes;
    // Without a `WholeTree`, as with rows from markup, the tree is built from the items
    // themselves. They are copied to an array because `nodesBelow` goes through them again for
    // every row. With the rows A, A1 below A, and B, the result is A with the child A1, followed
    // by B without children.
    const all = [...this.#host.items.all()];
    const nodesBelow = (parent?: ListItem): readonly TreeNode[] =>
      all.filter((item) => item.parent === parent).map((item) => ({ key: item.key, children: nodesBelow(item) }));
    return nodesBelow();
  }

  /**
   * Call this when a group collapses. If the current row is inside, the group becomes the current one, or else a row
   * next to it.
   */
  #leaveGroup(group: ListItem): void {
    const { item } = this.#current;
    if (!item || !isInside(item, group)) return;
    // Rows inside the group are about to disappear, so they are excluded from the search. The
    // group itself is preferred, then the row before it, then the one after it. If there is none,
    // `moveTo` gets undefined.
    const { previous, next } = findNearest(this.#host.items.shown, group, (each) => isInside(each, group));
    this.#current.moveTo(group.isFocusable ? group : (previous ?? next));
  }
}

defineWidget(kxTreeView, TreeView);
_registerLegacyNamespaceProp('TreeView', TreeView);
