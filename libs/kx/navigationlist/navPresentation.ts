import type { ListHost } from '../collections/listview/listHost.ts';
import type { ListItem } from '../collections/listview/listItems.ts';
import { ListPresentation } from '../collections/listview/listPresentation.ts';
import { isTouchSupported } from '../kernel/dom/domUtils.ts';
import { getReadingDirection } from '../kernel/dom/readingDirection.ts';
import { addRemoveIcon, adoptLink, labelOf } from './navLink.ts';
import { classesOf, type NavOwner } from './navOwner.ts';

/** The application can set these on an item, or on an element that it renders inside the item. */
const [removableClass, disabledClass] = ['kx-removable', 'kx-disabled'];

export const isRemovable = ({ element }: ListItem): boolean => element.classList.contains(removableClass);

/**
 * Attributes that move to the link. The list view sets them on the item's element. When a group is rendered again,
 * they're on its old link.
 */
const stateAttributes = ['aria-expanded', 'aria-selected', 'aria-level'];

/** Vertical list of links, and base of the other presentations. */
export class NavPresentation extends ListPresentation {
  /** Functions that restore each link as the application rendered it. Weak, so that removed items can be freed. */
  readonly #restorations = new WeakMap<HTMLElement, () => void>();

  constructor(
    host: ListHost,
    protected readonly owner: NavOwner,
    protected readonly signal: AbortSignal,
  ) {
    super(host);
    const { list, root } = host;
    const classes = classesOf(owner.settings);
    root.classList.add(...classes);
    list.ariaOrientation = this.orientation;
    signal.addEventListener('abort', () => {
      root.classList.remove(...classes);
      list.ariaOrientation = null;
      for (const { focusElement } of host.items.all()) this.#restorations.get(focusElement)?.();
    });
  }

  protected get orientation(): 'horizontal' | 'vertical' {
    return 'vertical';
  }

  /** Role of the links. */
  protected get itemRole(): string {
    return 'tab';
  }

  override getRole(): string {
    return 'tablist';
  }

  /** Whether the key belongs to an item that the list itself has added, such as the overflow button. */
  isListItem(_key: unknown): boolean {
    return false;
  }

  /** Handles a click or key press on an item. Returns false to leave it to the list view. */
  press(_item: ListItem, _event: Event): boolean {
    return false;
  }

  /** Goes back to the parent level, in lists that show one level at a time. Returns false if there is none. */
  goBack(_event: Event): boolean {
    return false;
  }

  override finish(item: ListItem): ListItem {
    const { element, content, children, focusElement: renderedElement } = item;
    const { isTabBar, isReorderable, display } = this.owner.settings;
    // Only touch users need a hint about reordering. Others find cut and paste in the context menu.
    const hintKeys = isReorderable && isTouchSupported() ? ['accessibleReorderTouchInstructionText'] : [];
    const { link, restore } = adoptLink(content);
    this.#restorations.set(link, restore);
    element.classList.replace('kx-listview-item', 'kx-navigationlist-item');
    element.classList.add('kx-navigationlist-item-element');
    element.role = 'presentation';
    content.role = null;
    link.role = this.itemRole;
    const header = children ? content.parentElement : element;
    header?.classList.replace('kx-listview-group-item', 'kx-navigationlist-group-item');
    for (const name of stateAttributes) {
      const state = renderedElement.getAttribute(name);
      if (state !== null && (name !== 'aria-level' || this.itemRole === 'treeitem')) link.setAttribute(name, state);
      header?.removeAttribute(name);
    }
    if (children) header?.removeAttribute('role');
    if (display === 'icons' && !link.title) link.title = labelOf(link);
    for (const name of [removableClass, disabledClass]) {
      if (content.querySelector(`.${name}`)) element.classList.add(name);
    }
    const isDisabled = element.classList.contains(disabledClass);
    link.ariaDisabled = isDisabled ? 'true' : null;
    if (isTabBar && isRemovable(item)) {
      addRemoveIcon(link);
      hintKeys.push('removeCueText');
    }
    if (hintKeys.length > 0) {
      link.setAttribute('aria-description', hintKeys.map((key) => this.host.translate(key)).join(' '));
    }
    return { ...item, focusElement: link, isSelectable: item.isSelectable && !isDisabled };
  }
}

/** Swaps the left and right arrow keys in right-to-left pages, since they collapse and expand groups. */
export const toGroupKey = (key: string): string =>
  getReadingDirection() === 'rtl' ? ({ ArrowLeft: 'ArrowRight', ArrowRight: 'ArrowLeft' }[key] ?? key) : key;

/** Tree of links, whose groups expand in place. */
export class CollapsiblePresentation extends NavPresentation {
  override toListKey(key: string): string {
    return toGroupKey(key);
  }

  protected override get itemRole(): string {
    return 'treeitem';
  }

  override getRole(): string {
    return 'tree';
  }

  override finish(item: ListItem): ListItem {
    if (item.children) item.children.role = 'group';
    return super.finish(item);
  }
}
