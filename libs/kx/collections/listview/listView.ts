import { isForInputMethod } from 'vdom-components/utils';
import type { ElementOf } from '../../elements/element.ts';
import { isInUse } from '../../kernel/dom/isFormFieldTarget.ts';
import { isRemoved } from '../../kernel/dom/isRemoved.ts';
import { recentPointer } from '../../kernel/dom/recentInput.ts';
import { addResizeListener, removeResizeListener } from '../../kernel/dom/resize/resizeListeners.ts';
import { _registerLegacyNamespaceProp } from '../../kernel/namespace.ts';
import type { PlainRecord } from '../../kernel/plainRecord.ts';
import type { KeySet } from '../../providers/keys/keySet.ts';
import type { SubIdLocator } from '../../widget/baseComponent.ts';
import { defineWidget } from '../../widget/bridge/defineWidget.ts';
import type { Menu } from '../../widget/contextMenu/menu.ts';
import type { MenuGesture } from '../../widget/gestures/contextMenuGesture.ts';
import { findScroller } from '../common/scroller.ts';
import { animateItem, getAnimationEffect } from './animations.ts';
import type { ContentOwner } from './content/contentHandler.ts';
import { createContent } from './content/createContent.ts';
import { CurrentItem } from './currentItem.ts';
import type { DndList } from './dnd/hooks.ts';
import type { ListViewDndContext } from './dnd/listViewDndContext.ts';
import { EmptyItem } from './emptyItem.ts';
import { Expansion } from './expansion.ts';
import { Feedback } from './feedback.ts';
import { ItemFactory } from './itemFactory.ts';
import { ItemsView } from './itemsView.ts';
import { ListDnd } from './listDnd.ts';
import type { ListHost } from './listHost.ts';
import { ListInput } from './listInput.ts';
import { ListItemMaker } from './listItemMaker.ts';
import { type ListItem, ListItems } from './listItems.ts';
import { ListPresentation } from './listPresentation.ts';
import { ListScroll } from './listScroll.ts';
import { ListSelection } from './listSelection.ts';
import { kxListView, type ListViewOptions, type OwnOptions } from './listViewOptions.ts';
import { SkippedItems } from './skippedItems.ts';
import './listView.css';

const controls = 'input, select, button, a, textarea, object, [tabindex]:not([tabindex="-1"]), [data-kx-tabindex]';

/** Shows where a finger touched a row, if the theme has an effect for that. */
function animateTouches(host: ListHost, signal: AbortSignal): void {
  const show = ({ target, pointerType, clientX, clientY }: PointerEvent) => {
    const row = host.items.at(target)?.focusElement;
    if (pointerType !== 'touch' || !row || !(target instanceof Element)) return;
    const control = target.closest(controls);
    const effect = getAnimationEffect('pointerUp');
    if (typeof effect !== 'object' || !effect || (control !== row && row.contains(control))) return;
    const { left, top } = row.getBoundingClientRect();
    const offset = { offsetX: `${clientX - left}px`, offsetY: `${clientY - top}px` };
    void host.animate(row, 'pointerUp', { ...effect, ...offset });
  };
  host.list.addEventListener('pointerup', show, { passive: true, signal });
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-list-view': ElementOf<typeof kxListView, ListView>;
  }
}

/** A list or cards, from data or from markup. Users can navigate, select, expand and collapse the rows. */
export class ListView extends ItemsView<ListViewOptions> {
  static override readonly widgetName: string = 'kxListView';
  static override readonly defaults: object = kxListView.defaults;

  readonly #host: ListHost = {
    root: this.root,
    list: this.element,
    items: new ListItems(this.element, (item) => this.#presentation.isShown(item)),
    tasks: this.tasks,
    isCustomElement: this._IsCustomElement(),
    getScroller: () => this.#scroller,
    getPresentation: () => this.#presentation,
    read: (name) => {
      const ownValue: OwnOptions[typeof name] = this._GetOwnOptions()[name];
      return ownValue === undefined ? this.option(name) : ownValue;
    },
    write: (values, event, moreDetail) => this._WriteOptions(values, event, moreDetail),
    maySelect: (keys, event) => this._MaySelect(keys, event),
    focus: (item) => {
      if (recentPointer()) this.#current.restoreFocus(item);
      else this.#current.focus(item);
    },
    emit: (type, event, detail) => this._trigger(type, event, detail),
    translate: (key, ...parameters) => this.getTranslatedString(key, ...parameters),
    animate: (element, action, effect) =>
      animateItem(element, action, effect, {
        scroller: this.#scroller,
        trigger: (type, event, detail) => this._trigger(type, event, detail),
      }),
  };
  #presentation = new ListPresentation(this.#host);
  readonly #selection = new ListSelection(this.#host, this.ended);
  readonly #current = new CurrentItem(this.#host);
  readonly #expansion = new Expansion(this.#host, () => this.content, {
    handleOpened: () => this.#current.returnToRemoved(),
    handleSettled: () => {
      if (this.#current.isSuspended) this.#resumeCurrent();
    },
    handleClosed: (group) => this.#current.leaveGroup(group),
  });
  readonly #scroll = new ListScroll(
    this.#host,
    () => this.#scroller,
    () => this.content,
  );
  readonly #feedback = new Feedback(this.#host);
  readonly #emptyItem = new EmptyItem(this.#host);
  readonly #factory = new ItemFactory(this.#host);
  protected override readonly maker = new ListItemMaker(this.#host, this.#factory, {
    current: this.#current,
    selection: this.#selection,
    expansion: this.#expansion,
    isGroup: (row) => this.content?.isGroup?.(row),
    handleRedrawn: () => this.#dnd.context?.handleRendered(),
  });
  readonly #input = new ListInput(this.#host, {
    current: this.#current,
    selection: this.#selection,
    expansion: this.#expansion,
    skippedItems: new SkippedItems(this.#host),
    reveal: (item) => this.#reveal(item),
    // A flat list can also be used while its rows are being fetched again.
    isReady: () => this.content?.isHierarchical !== true || this.content.isReady,
  });
  readonly #dnd = new ListDnd(
    this.#host,
    { current: this.#current, selection: this.#selection, scroll: this.#scroll },
    (list) => this._CreateDndContext(list),
  );
  #scroller = this.root;
  /** Aborted when the list releases its data. */
  #contentReleased = new AbortController();
  /** The data whose rows are displayed. */
  #displayedData: unknown;
  /** Whether the selected keys have been checked against the provider. */
  #isValidated = false;
  protected override readonly optionHandlers = new Map([
    ['currentItem', () => this.#current.applyOption()],
    ['selected', () => this.#applySelectionOption('selected')],
    ['selection', () => this.#applySelectionOption('selection')],
    ['selectionMode', () => this.#applySelectionOption('selected')],
    ['selectionRequired', () => this.#applySelectionOption('selected')],
    ['firstSelectedItem', () => {}],
    ['expanded', () => this.#expansion.applyOption()],
    ['gridlines', () => this.#showGridlines()],
    ['scrollPosition', () => void this.#scroll.applyOption()],
    ['scrollTop', () => this.#scroll.applyScrollTop()],
    ['disabled', () => {}],
    ['contextMenu', () => {}],
    ['dnd', () => void this.#dnd.applyOption(this.ended)],
  ]);

  override GetFocusElement(): HTMLElement {
    return this.#current.tabStop;
  }

  scrollToItem({ key }: { readonly key: unknown }): void {
    const item = this.#host.items.get(key);
    if (item) this.#scroll.reveal(item);
    else this.option('scrollPosition', { key });
  }

  /** Describes the item that contains a node. */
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

  /** Handles a click in the list. */
  HandleMouseClick(event: MouseEvent): void {
    this.#input.handleClick(event);
  }

  /** Handles a key in the list. Returns whether it had an effect. Widgets based on the list add their own keys. */
  HandleKeyDown(event: KeyboardEvent): boolean {
    if (this.#input.handleKey(event)) return true;
    const menu = this._GetContextMenu();
    const { context } = this.#dnd;
    return !event.defaultPrevented && context?.HandleKeyDown(event, menu instanceof HTMLElement ? menu : null) === true;
  }

  /** Expands a group as if the user did it. With `isQuiet`, there are no events. */
  async ExpandItem(element: Element, event?: Event, isQuiet = false): Promise<void> {
    const item = this.#host.items.at(element);
    if (item) await this.#expansion.expand(item, { event, isQuiet });
  }

  async CollapseItem(element: Element, event?: Event, isQuiet = false): Promise<void> {
    const item = this.#host.items.at(element);
    if (item) await this.#expansion.collapse(item, { event, isQuiet });
  }

  /** Undefined if the element isn't a group. */
  GetState(element: Element): 'expanded' | 'collapsed' | undefined {
    const item = this.#host.items.at(element);
    if (!item?.children) return undefined;
    return this.#expansion.isExpanded(item) ? 'expanded' : 'collapsed';
  }

  /** Scrolls a group to the top, and makes its first row the current one. */
  _scrollToGroupHeader(header: Element): void {
    const group = this.#host.items.at(header);
    if (!group?.children) return;
    this.#scroll.revealGroup(group);
    const first = this.#host.items.shown.find((item) => item.parent === group && item.isFocusable);
    if (first) this.#current.makeCurrent(first);
  }

  /** Browsers scroll elements back to the top when they move within the page. */
  override _NotifyAttached(): void {
    super._NotifyAttached();
    this.#scroll.restore();
  }

  /** Options that a widget based on the list view represents differently, or under other names. */
  protected _GetOwnOptions(): OwnOptions {
    return {};
  }

  /** Writes options that the list changes itself. `originalEvent` is the user's event that caused this, if any. */
  protected _WriteOptions(values: Partial<ListViewOptions>, originalEvent?: Event, extraData: PlainRecord = {}): void {
    this.option(values, { _context: { internalSet: true, originalEvent, extraData } });
  }

  /** Returns whether the user is allowed to select these items. */
  protected _MaySelect(_keys: KeySet, _event: Event): boolean {
    return true;
  }

  /** Selects only this item, if the user is allowed to. */
  protected _SelectItem(item: ListItem, event: Event): void {
    this.#selection.selectOnly(item, event);
  }

  protected override get _IsCurrentItemUnexpected(): boolean {
    return this.#current.isUnexpected;
  }

  /** Call this when the user removes an item. The next key then acts on the one that takes its place. */
  protected _ExpectRemoval(item: ListItem): void {
    this.#current.expectRemoval(item);
  }

  /** Makes an item the current one, focuses it, and scrolls it into view. */
  protected _FocusItem(item: ListItem, event: Event): void {
    if (this.#current.focus(item, event)) this.#reveal(item);
  }

  /** Called each time the list loads its data. The signal aborts when the list releases it. */
  protected _CreatePresentation(host: ListHost, _signal: AbortSignal): ListPresentation {
    return new ListPresentation(host);
  }

  /** Widgets based on the list can have their own drag and drop. */
  protected async _CreateDndContext(list: DndList): Promise<ListViewDndContext> {
    const { ListViewDndContext } = await import('./dnd/listViewDndContext.ts');
    return new ListViewDndContext(list);
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    const { element } = this;
    this.root.classList.add('kx-listview');
    element.classList.add('kx-listview-element');
    this.#feedback.attach(this.ended);
    this.#current.listen(this.ended);
    const handleKey = (event: KeyboardEvent) => {
      if (!this.option('disabled') && !isForInputMethod(event) && this.HandleKeyDown(event)) event.preventDefault();
    };
    const handleClick = (event: MouseEvent) => {
      if (!this.option('disabled')) this.HandleMouseClick(event);
    };
    element.addEventListener('keydown', handleKey, { signal: this.ended });
    const clickHidden = (item: ListItem, event: PointerEvent) => {
      if (!this.option('disabled')) this.#input.clickHidden(item, event);
    };
    this.#host.items.followPresses(clickHidden, this.ended);
    element.addEventListener('click', handleClick, { signal: this.ended });
    animateTouches(this.#host, this.ended);
    element.addEventListener('click', () => this.#dnd.context?.setSelectionDraggable(), { signal: this.ended });
    this.#selection.applyOption(this.#selection.keys === kxListView.defaults.selected ? 'selection' : 'selected');
    this.#showGridlines();
  }

  /**
   * Opens the menu for the item under the pointer or with the focus. Controls inside an item can have their own menus.
   */
  protected override _NotifyContextMenuGesture(_menu: Menu, event: MouseEvent, gesture: MenuGesture): void {
    const { target } = event;
    const item = this.#host.items.at(target);
    const control = target instanceof Element ? target.closest('a, button, input, select, textarea') : null;
    if (control && control !== item?.focusElement && item?.content.contains(control)) return;
    // If the row was removed during a long press, the menu must not open for another one.
    if (!item && isRemoved(target)) return;
    if (item) this.#current.makeCurrent(item, event);
    const launcher = this.#current.item?.focusElement ?? this.element;
    const menu = this._GetContextMenu();
    if (menu instanceof HTMLElement) this.#dnd.context?.prepareContextMenu(menu, item ?? this.#current.item);
    this._OpenContextMenu(event, gesture, { launcher });
  }

  #applySelectionOption(option: 'selected' | 'selection'): void {
    this.#selection.applyOption(option);
    const { provider } = this.content ?? {};
    if (provider) void this.#selection.validate(provider);
  }

  /** Scrolls an item into view. At the last row, scrolls on to load more. */
  #reveal(item: ListItem): void {
    this.#scroll.reveal(item);
    if (this.content?.hasMore && this.#host.items.shown.at(-1) === item) this.#scroll.revealEnd();
  }

  /** There may be room for more rows when the list has grown, or its rows have shrunk, faded out or moved. */
  #watchSize(signal: AbortSignal): void {
    let lastSize = { width: 0, height: 0 };
    const handleResize = (width: number, height: number) => {
      if (width > lastSize.width || height > lastSize.height) this.content?.checkViewport();
      lastSize = { width, height };
    };
    const handleRowsResize = () => this.content?.checkViewport();
    addResizeListener(this.root, handleResize, 50, true);
    addResizeListener(this.element, handleRowsResize, 50, true);
    signal.addEventListener('abort', () => {
      removeResizeListener(this.root, handleResize);
      removeResizeListener(this.element, handleRowsResize);
    });
  }

  protected override startContent(): void {
    this.#isValidated = false;
    this.#contentReleased = new AbortController();
    const { signal } = this.#contentReleased;
    this.#scroller = findScroller(this.root, this.#host.read('scrollPolicyOptions')?.scroller);
    this.#scroll.listen(signal);
    this.#watchSize(signal);
    const data = this.option('data');
    if (data === null) this.dropRows();
    const content = createContent(data, this.#contentOwner);
    if (!content) this.dropRows();
    this.content = content;
    this.#presentation = this._CreatePresentation(this.#host, signal);
    this.element.role = this.#presentation.getRole(content?.isHierarchical ?? false);
    this.#selection.updateAllItems();
    this.root.classList.toggle('kx-listview-card-layout', this.#host.read('display') === 'card');
    this.root.classList.toggle('kx-listview-sticky-headers', this.#host.read('groupHeaderPosition') === 'sticky');
    void this.#dnd.applyOption(this.ended);
    content?.start();
  }

  protected override endContent(): void {
    this.#dnd.context?.reset();
    this.#contentReleased.abort();
    super.endContent();
  }

  get #contentOwner(): ContentOwner {
    return {
      host: this.#host,
      maker: this.maker,
      scroller: this.#scroller,
      prepare: () => this.#factory.prepare(),
      getScrollToKey: () => this.#scroll.getKeyToReach(),
      handleRefresh: () => this.#scroll.reset(),
      handleRendered: () => this.#handleRendered(),
      showLoading: () => this.#feedback.showLoading(),
      showLoadingIn: (list) => this.#feedback.showLoadingIn(list),
      reopen: (group) => this.#expansion.reopen(group),
      showFailureOf: (group) => this.#feedback.showFailureOf(group, () => void this.#expansion.expand(group)),
      showFailure: (retry) => {
        this.#scroll.dropRequest();
        // Keeps rows that can't be replaced, unless they belong to other data.
        if (this.#displayedData !== this.option('data') && !isInUse(this.element)) this.dropRows();
        this.#feedback.showFailure(retry);
      },
    };
  }

  #handleRendered(): void {
    const data = this.option('data');
    this.#displayedData = data;
    this.hasRows = data !== null;
    this.#emptyItem.show(this.hasRows && this.#presentation.isEmpty);
    const hasMore = this.content?.hasMore ?? false;
    this.#feedback.showMore(hasMore);
    this.#presentation.handleRendered();
    this.#dnd.context?.handleRendered();
    this.#resumeCurrent();
    this.#selection.enforceRules();
    if (this.content?.provider && !this.#isValidated) {
      this.#isValidated = true;
      void this.#selection.validate(this.content.provider);
    }
    this.#scroll.resume();
  }

  #resumeCurrent(): void {
    // The current item may be in a group that is still being opened.
    if (this.#expansion.isBusy && this.#current.isSuspended) return;
    this.#current.resume(this.content?.hasMore !== true);
  }

  #showGridlines(): void {
    const { item, top, bottom } = this.option('gridlines') ?? {};
    const { classList } = this.root;
    classList.toggle('kx-listview-gridlines-hidden', item === 'hidden');
    classList.toggle('gridline-top-hidden', top === 'hidden');
    classList.toggle('gridline-bottom-hidden', bottom === 'hidden');
  }
}

defineWidget(kxListView, ListView);
_registerLegacyNamespaceProp('_kxListView', ListView);
