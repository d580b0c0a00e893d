import { ListForm } from '../collections/listview/listForm.ts';
import type { ListHost } from '../collections/listview/listHost.ts';
import type { ListItem } from '../collections/listview/listItems.ts';
import { isTouchSupported } from '../kernel/dom/domUtils.ts';
import { getReadingDirection } from '../kernel/dom/readingDirection.ts';
import { addRemoveIcon, adoptLink, labelOf } from './navLink.ts';
import { classesOf, type NavOwner } from './navOwner.ts';

/** Both can be set by the page on an item, or on what it draws of one. */
const [removableClass, disabledClass] = ['kx-removable', 'kx-disabled'];

export const isRemovable = ({ element }: ListItem): boolean => element.classList.contains(removableClass);

/** The list view keeps them on the item's own element. Of a group that is drawn again, they are on its former link. */
const states = ['aria-expanded', 'aria-selected', 'aria-level'];

/** Links from top to bottom. */
export class NavForm extends ListForm {
  /** What leaves each link as the page drew it. Those of items that are gone go with them. */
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

  /** Of the links. */
  protected get itemRole(): string {
    return 'tab';
  }

  override getRole(): string {
    return 'tablist';
  }

  /** Whether a key is that of an item which the list has made itself. */
  isOwn(_key: unknown): boolean {
    return false;
  }

  /** Does what a click or a key on an item means, unless that is the list view's matter. */
  press(_item: ListItem, _event: Event): boolean {
    return false;
  }

  /** Returns to the level above, where the list shows one at a time. */
  goBack(_event: Event): boolean {
    return false;
  }

  override finish(item: ListItem): ListItem {
    const { element, content, children, focusElement: drawn } = item;
    const { isTabBar, isReorderable, display } = this.owner.settings;
    // Only fingers need to be told: others find cut and paste in the menu.
    const cues = isReorderable && isTouchSupported() ? ['accessibleReorderTouchInstructionText'] : [];
    const { link, restore } = adoptLink(content);
    this.#restorations.set(link, restore);
    element.classList.replace('kx-listview-item', 'kx-navigationlist-item');
    element.classList.add('kx-navigationlist-item-element');
    element.role = 'presentation';
    content.role = null;
    link.role = this.itemRole;
    const header = children ? content.parentElement : element;
    header?.classList.replace('kx-listview-group-item', 'kx-navigationlist-group-item');
    for (const name of states) {
      const state = drawn.getAttribute(name);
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
      cues.push('removeCueText');
    }
    if (cues.length > 0) {
      link.setAttribute('aria-description', cues.map((cue) => this.host.translate(cue)).join(' '));
    }
    return { ...item, focusElement: link, isSelectable: item.isSelectable && !isDisabled };
  }
}

/** In both reading directions, groups are closed by the arrow that points to where they begin. */
export const toGroupKey = (key: string): string =>
  getReadingDirection() === 'rtl' ? ({ ArrowLeft: 'ArrowRight', ArrowRight: 'ArrowLeft' }[key] ?? key) : key;

/** Groups of links that open in their place. */
export class CollapsibleForm extends NavForm {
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
