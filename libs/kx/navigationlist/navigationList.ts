/*
 * Turns the general list view into a tab bar or a navigation list with a single selected key.
 * Clicks and keys arrive in the two handlers, which ask the current presentation first and leave
 * the rest to the list view. The list view's writes come back through `_WriteOptions`, where its
 * set of selected keys is turned into the one key of the `selection` option. Selecting an item
 * also follows its link, either through the browser's own click or through `#followLink`. The
 * presentation and the items are set by `_CreatePresentation`, so code that may run earlier has to
 * allow for their absence.
 */
import type { DndList } from '../collections/listview/dnd/hooks.ts';
import type { ListViewDndContext } from '../collections/listview/dnd/listViewDndContext.ts';
import type { ListHost } from '../collections/listview/listHost.ts';
import type { ListItem } from '../collections/listview/listItems.ts';
import type { ListPresentation } from '../collections/listview/listPresentation.ts';
import { ListView } from '../collections/listview/listView.ts';
import type { ItemContext, ListViewOptions, OwnOptions } from '../collections/listview/listViewOptions.ts';
import type { ElementOf } from '../elements/element.ts';
import { getActionableElementsInNode } from '../kernel/dom/keyboardFocus.ts';
import { equals } from '../kernel/keyUtils.ts';
import { _registerLegacyNamespaceProp } from '../kernel/namespace.ts';
import { type KeySet, KeySetImpl, KeySetUtils } from '../providers/keys/keySet.ts';
import { defineWidget } from '../widget/bridge/defineWidget.ts';
import { fillCommands, setCommandState } from '../widget/contextMenu/commands.ts';
import type { Menu } from '../widget/contextMenu/menu.ts';
import type { MenuGesture } from '../widget/gestures/contextMenuGesture.ts';
import type { OptionFlags } from '../widget/options/flags.ts';
import { SlidingPresentation } from './drill/slidingPresentation.ts';
import { kxNavigationList, kxTabBar } from './navigationListOptions.ts';
import { findLabel, isRemoveIcon, targetOf } from './navLink.ts';
import { isHorizontal, type NavOwner } from './navOwner.ts';
import { CollapsiblePresentation, isRemovable, NavPresentation } from './navPresentation.ts';
import { HorizontalPresentation } from './overflow/horizontalPresentation.ts';
import { readSettings } from './settings.ts';
import './navigationList.css';

/** Command in the application's context menu that removes the tab for which the menu was opened. */
class RemoveCommand {
  /** Aborted when the menu closes. */
  #opening = new AbortController();

  /** Call this before the menu opens. Without `remove`, the command is hidden. */
  offer(menu: HTMLElement, label: string, remove: ((event: Event) => void) | undefined): void {
    // Drops the listeners of the previous opening. If they stayed, one choice could remove the
    // earlier tab as well.
    this.#opening.abort();
    this.#opening = new AbortController();
    const { signal } = this.#opening;
    const entry = fillCommands(menu, 'kx-tabbar-', { remove: label }).get('remove');
    if (!entry) return;
    setCommandState(entry, !remove, !remove);
    const choose = (event: Event) => {
      // The two kinds of menu report a choice differently: `kxselect` names the item in its
      // detail, while `kxAction` comes from the entry itself.
      const chosen = event instanceof CustomEvent && event.type === 'kxselect' ? event.detail.item : event.target;
      if (chosen === entry) remove?.(event);
    };
    for (const type of ['kxAction', 'kxselect']) menu.addEventListener(type, choose, { signal });
    for (const type of ['kxClose', 'kxclose']) menu.addEventListener(type, () => this.stop(), { signal });
  }

  stop(): void {
    this.#opening.abort();
  }
}

/** Shows the full text of a truncated label as a tooltip on hover, unless the application has set a tooltip. */
function showTruncatedLabels(list: HTMLElement, signal: AbortSignal): void {
  // Remembers the link whose title was set here, so that `hide` leaves titles from the application
  // alone.
  let linkWithTooltip: Element | undefined;
  const hide = () => {
    linkWithTooltip?.removeAttribute('title');
    linkWithTooltip = undefined;
  };
  const show = ({ target }: Event) => {
    const link = target instanceof Element ? target.closest('.kx-navigationlist-item-content') : null;
    // `mouseover` also occurs when the pointer moves between the parts of one link. The tooltip
    // stays as it is then.
    if (link === linkWithTooltip) return;
    hide();
    const label = link && findLabel(link);
    // A label that needs 140 pixels but has 100 gets a tooltip. One that fits exactly doesn't.
    if (!link || !label || link.hasAttribute('title') || label.scrollWidth <= label.clientWidth) return;
    link.setAttribute('title', label.textContent.trim());
    linkWithTooltip = link;
  };
  list.addEventListener('mouseover', show, { signal });
  list.addEventListener('mouseleave', hide, { signal });
  signal.addEventListener('abort', hide);
}

declare global {
  interface HTMLElementTagNameMap {
    'kx-navigation-list': ElementOf<typeof kxNavigationList, NavigationList>;
    'kx-tab-bar': ElementOf<typeof kxTabBar, NavigationList>;
  }
}

type Condition = (context: ItemContext) => boolean;

const isCondition = (value: unknown): value is Condition => typeof value === 'function';

/**
 * Alt is not among them, so a click with Alt is handled like a plain one.
 */
const hasModifier = ({ shiftKey, ctrlKey, metaKey }: MouseEvent | KeyboardEvent) => shiftKey || ctrlKey || metaKey;

/** Links to parts of an application or a page, one of which is selected. Shown as a list, a tree or horizontal tabs. */
export class NavigationList extends ListView {
  static override readonly widgetName: string = 'kxNavigationList';
  /**
   * Where both define the same option, the default of the navigation list wins.
   */
  static override readonly defaults: object = { ...kxTabBar.defaults, ...kxNavigationList.defaults };

  /** Replaced each time `_CreatePresentation` is called. */
  #presentation: NavPresentation | undefined;
  /**
   * Items of the latest presentation, undefined until the first one has been created.
   */
  #items: ListHost['items'] | undefined;
  #cachedKeys: KeySet = new KeySetImpl();
  readonly #removeCommand = new RemoveCommand();
  /** True while the list itself clicks a link to follow it. */
  #isClickingLink = false;

  /**
   * The order of the checks matters. The remove icon comes first, so that removing a tab doesn't
   * select it, and modifier keys come before anything that would change the selection.
   */
  override HandleMouseClick(event: MouseEvent): void {
    const { target } = event;
    const item = this.#items?.at(target);
    // The list's own click on a link arrives here too. Returning leaves its default alone, so the
    // link is followed without selecting the item a second time.
    if (!item || this.#isClickingLink) return;
    const { element, focusElement: link, children } = item;
    const address = targetOf(link);
    if (isRemoveIcon(target)) {
      event.preventDefault();
      this.#remove(item, event);
      return;
    }
    // The browser opens the link in a new tab or window.
    if (address && hasModifier(event)) return;
    const isOnLink = target instanceof Node && link.contains(target);
    // The list view selects the item here, so the check for the selection below must come
    // afterwards.
    if (!this.#presentation?.press(item, event)) {
      super.HandleMouseClick(event);
      if (isOnLink && children && item.isFocusable) this.#toggle(element, event);
    }
    // The browser may follow the link only if it has an address and its item is selected by now.
    // If a listener has prevented the selection, the page stays where it is.
    if (isOnLink && !(address && this.#isSelected(item))) event.preventDefault();
  }

  override HandleKeyDown(event: KeyboardEvent): boolean {
    const { key, target } = event;
    const item = this.#items?.at(target);
    // Keys pressed in other controls inside an item are left to the list view, as are those
    // already handled.
    if (event.defaultPrevented || !item || target !== item.focusElement) return super.HandleKeyDown(event);
    const isAction = key === 'Enter' || key === ' ' || key === 'Delete';
    // The key must not act on the item that has just taken the place of the user's one.
    if (isAction && this._IsCurrentItemUnexpected) return true;
    switch (key) {
      case 'Home':
      case 'End':
        return this.#focusFirstOrLast(key === 'Home', event);
      case 'Delete':
        // Delete does nothing in a navigation list, and on a tab only if that tab is removable.
        return this.#isTabBar && this.#remove(item, event);
      case 'Escape':
        return this.#presentation?.goBack(event) ?? false;
      case 'F2':
        // F2 enters the controls of an item. Most items have none besides their link.
        return getActionableElementsInNode(item.content).length > 1 && super.HandleKeyDown(event);
      case 'Enter':
        // The browser turns Enter on a link into a click with the same modifier keys, which
        // `HandleMouseClick` then leaves to it.
        if (hasModifier(event)) return false;
        // Goes through `HandleMouseClick`, so Enter selects, toggles and follows just as a click
        // does.
        item.focusElement.click();
        return true;
      case ' ':
        if (this.#presentation?.press(item, event)) return true;
        this.#selectBySpace(item, event);
        // A group is toggled after the attempt to select it, whether or not that succeeded.
        if (item.children) this.#toggle(item.element, event);
        return true;
      default:
        // Left and right arrow keys expand and collapse groups, so they must never scroll.
        return super.HandleKeyDown(event) || (this.#isDrilling && (key === 'ArrowLeft' || key === 'ArrowRight'));
    }
  }

  protected override _ComponentCreate(): void {
    super._ComponentCreate();
    this.widget().classList.add('kx-navigationlist');
    showTruncatedLabels(this.element, this.ended);
    // Also covers a list that is destroyed while its context menu is open.
    this.ended.addEventListener('abort', () => {
      this.#removeCommand.stop();
      this.widget().classList.remove('kx-navigationlist');
    });
  }

  /**
   * Translates the options of this element into those of the list view. The single key becomes a
   * set, and the list view is told about collapsible groups even if the presentation shows them as
   * sliding levels.
   */
  protected override _GetOwnOptions(): OwnOptions {
    const { focusable, selectable, renderer } = Object(this.readOption('item'));
    return {
      selectionMode: 'single',
      selected: this.#selectedKeys,
      selection: KeySetUtils.toArray(this.#selectedKeys),
      drillMode: this.#isDrilling ? 'collapsible' : 'none',
      display: 'list',
      groupHeaderPosition: 'static',
      scrollPolicy: 'loadAll',
      item: {
        renderer,
        focusable,
        selectable: isCondition(selectable) ? selectable : () => selectable !== false,
      },
      ...(this.#isTabBar && this.readOption('reorderable') === 'enabled' && { dnd: { reorder: { items: 'enabled' } } }),
    };
  }

  protected override _WriteOptions(values: Partial<ListViewOptions>, event?: Event): void {
    // The list view's own forms of the selection are taken out, since `selection` holds a single
    // key here and not an array.
    const { selected, selection: _selection, firstSelectedItem: _first, ...others } = values;
    if (selected) this.#writeSelection(selected, event);
    // Items that the list has added itself, such as the overflow button, have no key that the
    // application knows. `currentItem` keeps the last real one.
    if (this.#presentation?.isListItem(others.currentItem)) delete others.currentItem;
    if (Object.keys(others).length > 0) super._WriteOptions(others, event);
  }

  protected override _MaySelect(keys: KeySet, event: Event): boolean {
    // A set that means "all items" can't be reduced to one key, so it counts as having no next
    // item.
    const [next] = keys.isAddAll() ? [] : keys.values();
    const current = this.readOption('selection');
    const isDeselectPrevented = current !== null && !this._trigger('beforeDeselect', event, this.#describe(current));
    // Going from b to c asks `beforeDeselect` for b, then `beforeSelect` for c. If the first is
    // prevented, the second isn't triggered. With nothing selected before, only the second is, and
    // when the selection is cleared, only the first.
    return !isDeselectPrevented && (next === undefined || this._trigger('beforeSelect', event, this.#describe(next)));
  }

  protected override _CreatePresentation(host: ListHost, signal: AbortSignal): ListPresentation {
    this.#items = host.items;
    const settings = readSettings(this.#isTabBar, (name) => this.readOption(name));
    const owner: NavOwner = {
      settings,
      getCurrentKey: () => this.readOption('currentItem'),
      select: (item, event) => {
        this._SelectItem(item, event);
        // Listeners may have prevented the selection, in which case the link must not be followed.
        if (this.#isSelected(item)) this.#followLink(item);
      },
      collapse: (item, event) => this.CollapseItem(item.element, event),
    };
    const presentations = {
      none: isHorizontal(settings) ? HorizontalPresentation : NavPresentation,
      collapsible: CollapsiblePresentation,
    };
    const Presentation = settings.drillMode === 'sliding' ? SlidingPresentation : presentations[settings.drillMode];
    this.#presentation = new Presentation(host, owner, signal);
    return this.#presentation;
  }

  protected override async _CreateDndContext(list: DndList): Promise<ListViewDndContext> {
    // Loads the code for drag and drop only when a context for it is requested.
    const { NavigationListDndContext } = await import('./dnd/navigationListDndContext.ts');
    return new NavigationListDndContext(list);
  }

  protected override _NotifyContextMenuGesture(contextMenu: Menu, event: MouseEvent, gesture: MenuGesture): void {
    const menu = this._GetContextMenu();
    const item = this.#items?.at(event.target);
    // Only tab bars offer the command, and only if the menu is an element of the application.
    if (menu instanceof HTMLElement && this.#isTabBar) {
      const remove = (choice: Event) => item && this.#remove(item, choice);
      this.#removeCommand.offer(
        menu,
        this.getTranslatedString('labelRemove'),
        item && isRemovable(item) ? remove : undefined,
      );
    }
    // Comes last, so that the command already has its label and state for this item.
    super._NotifyContextMenuGesture(contextMenu, event, gesture);
  }

  /** When the application selects an item, listeners can prevent it. Otherwise, the item's link is followed. */
  protected override _setOptions(values: readonly (readonly [string, unknown])[], flags: OptionFlags): void {
    // The key is undefined if `selection` isn't among the values. Null is different: it clears the
    // selection.
    const [, key] = values.find(([name]) => name === 'selection') ?? [];
    const item = this.#items?.get(key);
    const previous = this.readOption('selection');
    // Refuses an equal key and an item that isn't selectable without asking listeners. A key that
    // belongs to no item yet can still be set, and listeners then get null as the item.
    const isRefused =
      key !== undefined &&
      key !== null &&
      (equals(key, previous) ||
        item?.isSelectable === false ||
        !this._trigger('beforeSelect', null, { key, item: item?.element ?? null }));
    // Only the selection is dropped. Other options set in the same call still take effect.
    const accepted = isRefused ? values.filter(([name]) => name !== 'selection') : values;
    if (accepted.length > 0) super._setOptions(accepted, flags);
    if (key === undefined || isRefused) return;
    if (previous !== null) this._trigger('deselect', null, this.#describe(previous));
    if (item) this.#followLink(item);
  }

  get #isTabBar(): boolean {
    // The tag alone decides. A list created on a plain element therefore behaves as a navigation
    // list.
    return this._getRootElement().localName === 'kx-tab-bar';
  }

  get #isDrilling(): boolean {
    return !this.#isTabBar && this.readOption('drillMode') !== 'none';
  }

  /** Returns the same set until the selection changes. */
  get #selectedKeys(): KeySet {
    const key = this.readOption('selection');
    // With b selected and a in the cached set, a new set with b is made, and later reads return
    // that one. For null, an empty cached set is kept.
    const isCurrent = key === null ? KeySetUtils.toArray(this.#cachedKeys).length === 0 : this.#cachedKeys.has(key);
    if (!isCurrent) this.#cachedKeys = new KeySetImpl(key === null ? [] : [key]);
    return this.#cachedKeys;
  }

  #isSelected({ key }: ListItem): boolean {
    return equals(this.readOption('selection'), key);
  }

  #describe(key: unknown): { readonly key: unknown; readonly item: HTMLElement | null } {
    return { key, item: this.#items?.get(key)?.element ?? null };
  }

  #writeSelection(keys: KeySet, originalEvent: Event | undefined): void {
    // An empty set, or one that means all items, becomes null.
    const [key = null] = keys.isAddAll() ? [] : keys.values();
    const previous = this.readOption('selection');
    if (equals(previous, key)) return;
    const extraData = { item: this.#describe(key).item };
    this.writeOption('selection', key, { _context: { internalSet: true, originalEvent, extraData } });
    // Triggered after the write, so listeners already find the new key in `selection`.
    if (previous !== null) this._trigger('deselect', originalEvent, this.#describe(previous));
  }

  /** Unlike Enter, Space can also deselect the item. */
  #selectBySpace(item: ListItem, event: KeyboardEvent): void {
    // Has to be read before the list view handles the key, because the link is followed only if
    // this key press has selected the item.
    const wasSelected = this.#isSelected(item);
    super.HandleKeyDown(event);
    if (!wasSelected && this.#isSelected(item)) this.#followLink(item);
  }

  #focusFirstOrLast(isFirst: boolean, event: Event): boolean {
    const items = this.#items?.shown.filter(({ isFocusable }) => isFocusable) ?? [];
    // Without a focusable item this is undefined and the focus stays. The key counts as handled
    // all the same.
    const item = items.at(isFirst ? 0 : -1);
    if (item) this._FocusItem(item, event);
    return true;
  }

  #toggle(element: Element, event: Event): void {
    // Any state other than expanded leads to expanding. Nothing waits for the change to finish.
    void (this.GetState(element) === 'expanded' ? this.CollapseItem(element, event) : this.ExpandItem(element, event));
  }

  /** Only notifies listeners: the application removes the tab from its data. */
  #remove(item: ListItem, event: Event): boolean {
    if (!isRemovable(item)) return false;
    const detail = this.#describe(item.key);
    // Still counts as handled when a listener prevents it. The result is false only for an item
    // that isn't removable.
    if (!this._trigger('beforeRemove', event, detail)) return true;
    // Must precede the event, since a listener may take the tab out of the data at once.
    this._ExpectRemoval(item);
    this._trigger('remove', event, detail);
    return true;
  }

  /**
   * Clicks the link, so that the application's router handles it. A link to the current address would only reload the
   * page.
   */
  #followLink({ focusElement: link }: ListItem): void {
    const address = targetOf(link);
    if (!address || address === location.href) return;
    // `click` runs the listeners before it returns, so the flag is set for exactly this click. If
    // it stayed set, the list would ignore every later click.
    this.#isClickingLink = true;
    try {
      link.click();
    } finally {
      this.#isClickingLink = false;
    }
  }
}

// Both elements share one class, which tells them apart by their tag.
defineWidget(kxTabBar, NavigationList);
defineWidget(kxNavigationList, NavigationList);
_registerLegacyNamespaceProp('kxNavigationList', NavigationList);
