/*
 * Lays out tabs in a row and refits them after each rendering and whenever the bar or an observed
 * tab changes size. A fit makes everything visible, measures it, truncates labels if the settings
 * ask for it, and hides the tabs from the first one that doesn't fit. The hidden tabs are kept as
 * the shared state from which the menu entries, the selected look of the overflow button and the
 * moves of the focus are derived. Aborting the signal stops the refitting and then restores the
 * tabs.
 */
import type { ListHost } from '../../collections/listview/listHost.ts';
import type { ListItem } from '../../collections/listview/listItems.ts';
import { throttleListener } from '../../kernel/dom/resize/throttledListener.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { ListMenu } from '../listMenu.ts';
import { findLabel, labelOf } from '../navLink.ts';
import type { NavOwner } from '../navOwner.ts';
import { NavPresentation } from '../navPresentation.ts';
import { countFitting, shareBar } from './fitting.ts';
import { OverflowItem } from './overflowItem.ts';

/** Gives all tabs their natural width while they're measured. */
const measuredClass = 'kx-navigationlist-measured';
const lastClass = 'kx-navigationlist-last-item';

/**
 * Null counts as 0, so a tab without a label or a bar without an overflow button needs no special
 * case in the sums.
 */
const widthOf = (element: Element | null) => element?.getBoundingClientRect().width ?? 0;

/**
 * In right-to-left pages the next tab is on the left, so ArrowLeft becomes ArrowDown there.
 */
const keys: Readonly<Record<'ltr' | 'rtl', Readonly<Record<string, string>>>> = {
  ltr: { ArrowLeft: 'ArrowUp', ArrowRight: 'ArrowDown' },
  rtl: { ArrowLeft: 'ArrowDown', ArrowRight: 'ArrowUp' },
};

/** Horizontal tabs. If they don't fit, their labels are truncated or the last tabs move into a menu. */
export class HorizontalPresentation extends NavPresentation {
  readonly #menu: ListMenu;
  readonly #overflowItem: OverflowItem | undefined;
  readonly #throttledFit = throttleListener(() => this.#fit(), 25);
  /** Observes the bar and its tabs, whose sizes depend on the content that the application renders. */
  readonly #sizeObserver = new ResizeObserver(() => this.#throttledFit.call(0, 0));
  /** Tabs in the overflow menu. */
  #tabsInMenu: readonly ListItem[] = [];

  constructor(host: ListHost, owner: NavOwner, signal: AbortSignal) {
    super(host, owner, signal);
    this.#menu = new ListMenu(host.root, signal);
    if (owner.settings.overflow === 'popup') this.#overflowItem = new OverflowItem(host);
    this.#sizeObserver.observe(host.root);
    // The observer and the throttled fit stop first. Otherwise, the size changes caused by
    // restoring the tabs could start another fit.
    signal.addEventListener('abort', () => {
      this.#sizeObserver.disconnect();
      this.#throttledFit.stop();
      this.#restoreTabs();
    });
  }

  protected override get orientation(): 'horizontal' {
    return 'horizontal';
  }

  override get isEmpty(): boolean {
    return this.#tabs.length === 0;
  }

  /** Returns the overflow button only if no tab is left in the bar. */
  override findNeighbour(item: ListItem, isGoing: (item: ListItem) => boolean): ListItem | undefined {
    // The first search passes over the button as if it were about to be removed. The second admits
    // it, for when nothing else is found.
    const button = this.#overflowItem?.item;
    return super.findNeighbour(item, (each) => each === button || isGoing(each)) ?? super.findNeighbour(item, isGoing);
  }

  override isShown(item: ListItem): boolean {
    return !item.element.hidden && super.isShown(item);
  }

  override toListKey(key: string): string {
    const direction = getComputedStyle(this.host.root).direction === 'rtl' ? 'rtl' : 'ltr';
    return keys[direction][key] ?? key;
  }

  /**
   * The button's state follows from the tabs in the menu, so it is never set directly. For such a
   * tab, the button is updated after the tab itself, because it reads the tab's class.
   */
  override showSelected(item: ListItem, isSelected: boolean | null): void {
    if (item === this.#overflowItem?.item) return;
    super.showSelected(item, isSelected);
    if (this.#tabsInMenu.includes(item)) this.#showSelectedInMenu();
  }

  override handleRendered(): void {
    for (const { element } of this.#tabs) this.#sizeObserver.observe(element);
    this.#fit();
  }

  override isListItem(key: unknown): boolean {
    return this.#overflowItem !== undefined && this.#overflowItem.item.key === key;
  }

  override press(item: ListItem, event: Event): boolean {
    if (item !== this.#overflowItem?.item) return false;
    this.host.focus(item);
    this.#openMenu(event);
    return true;
  }

  /**
   * Read from the DOM on each access, so the result follows the current order of the elements.
   * Children without an item and the overflow button are left out.
   */
  get #tabs(): readonly ListItem[] {
    const { list, items } = this.host;
    return [...list.children].flatMap((element) => {
      const item = items.at(element);
      return item && item !== this.#overflowItem?.item ? [item] : [];
    });
  }

  #openMenu(event?: Event): void {
    const launcher = this.#overflowItem?.item.focusElement;
    if (!launcher) return;
    const entries = this.#tabsInMenu.map((tab) => ({
      label: labelOf(tab.focusElement),
      isDisabled: tab.element.classList.contains('kx-disabled'),
      choose: (choice: Event) => this.owner.select(tab, choice),
    }));
    this.#menu.open(entries, launcher, event);
  }

  /** Recalculates which tabs fit. Reads all sizes before changing any. */
  #fit(): void {
    const tabs = this.#tabs;
    const { root } = this.host;
    // A dragged tab is hidden, and can't be measured until the drag ends.
    const isDragged = tabs.some(({ element }) => element.style.display === 'none');
    // Without tabs there is nothing to measure, but the button and the tabs remembered for the
    // menu must still be cleared.
    if (tabs.length === 0) this.#showTabs(tabs, 0);
    if (tabs.length === 0 || isDragged || !root.checkVisibility()) return;
    const { overflow, truncation } = this.owner.settings;
    const labels = tabs.map(({ focusElement }) => findLabel(focusElement));
    root.classList.add(measuredClass);
    // Hidden elements have no width, so tabs that an earlier fit moved into the menu must
    // reappear, with full labels, before they are measured.
    for (const tab of tabs) tab.element.hidden = false;
    for (const label of labels) if (label) label.style.maxWidth = '';
    // Needed even if all tabs turn out to fit, since the button's width must be known first.
    // `#showTabs` hides it again.
    this.#overflowItem?.show();
    const width = root.clientWidth;
    const sizes = tabs.map(({ element }, index) => ({
      width: widthOf(element),
      label: widthOf(labels[index] ?? null),
    }));
    const buttonWidth = widthOf(this.#overflowItem?.item.element ?? null);
    root.classList.remove(measuredClass);

    const isPopup = overflow === 'popup';
    // A button width of 0 tells `shareBar` that no tab can move into a menu, so all labels share
    // the whole bar.
    const labelWidths = truncation === 'progressive' ? shareBar(sizes, width, isPopup ? buttonWidth : 0) : undefined;
    labels.forEach((label, index) => {
      const labelWidth = labelWidths?.[index];
      if (label && labelWidth !== undefined) label.style.maxWidth = `${labelWidth}px`;
    });
    // Calculated instead of measured again: a tab of 240 px whose label shrinks from 200 to 120 px
    // takes 160 px.
    const widths = sizes.map((size, index) => size.width - size.label + (labelWidths?.[index] ?? size.label));
    this.#showTabs(tabs, isPopup ? countFitting(widths, width, buttonWidth) : tabs.length);
  }

  #showTabs(tabs: readonly ListItem[], count: number): void {
    const hidden = tabs.slice(count);
    const previousTabsInMenu = this.#tabsInMenu;
    // Compares the items by identity and order, so a tab whose item was replaced counts as a
    // change.
    const isSame =
      hidden.length === previousTabsInMenu.length && hidden.every((tab, index) => tab === previousTabsInMenu[index]);
    // Must precede `#moveFocus` and `#showSelectedInMenu`, which read the new tabs from this
    // field.
    this.#tabsInMenu = hidden;
    this.host.items.forgetOrder();
    // The focus moves before the tabs or the button are hidden, because a hidden element can't
    // keep it.
    if (!isSame) this.#moveFocus(tabs, previousTabsInMenu);
    for (const tab of hidden) tab.element.hidden = true;
    if (hidden.length === 0) this.#overflowItem?.hide();
    this.#showSelectedInMenu();
    // While the menu holds tabs, the button comes last, so no tab gets the class.
    const last = hidden.length > 0 ? this.#overflowItem?.item : tabs.at(-1);
    for (const { element } of tabs) element.classList.toggle(lastClass, element === last?.element);
    this.host.items.forgetOrder();
    if (!isSame && this.#menu.isOpen) this.#updateMenu();
  }

  /** Updates the open menu, or closes it if all tabs fit again. */
  #updateMenu(): void {
    if (this.#tabsInMenu.length > 0) {
      this.#openMenu();
      return;
    }
    const current = this.host.items.get(this.owner.getCurrentKey()) ?? this.#tabs[0];
    this.#menu.close();
    if (current) this.host.focus(current);
  }

  /** Moves the focus to the overflow button when the focused tab moves into the menu, and back when the tab returns. */
  #moveFocus(tabs: readonly ListItem[], previousTabsInMenu: readonly ListItem[]): void {
    const { activeElement } = document;
    const hidden = this.#tabsInMenu;
    const button = this.#overflowItem?.item;
    if (!button) return;
    if (hidden.some(({ focusElement }) => focusElement === activeElement)) this.host.focus(button);
    // `activeElement` was read before the focus moved, so a focus just handed to the button stays
    // there. Only a button that was already focused gets further.
    if (button.focusElement !== activeElement) return;
    const isButtonHidden = hidden.length === 0;
    const currentKey = this.owner.getCurrentKey();
    const current = tabs.find(({ key }) => equals(key, currentKey));
    const wasRemoved = !current && currentKey !== null;
    // The button keeps the focus unless the current tab has returned: the user may want to open the menu.
    const hasReturned = current && !hidden.includes(current) && previousTabsInMenu.includes(current);
    // Without a current tab, the last one left in the bar is taken: with five tabs, two of them
    // hidden, that is index 5 - 2 - 1 = 2. If none is left, the index is -1 and the focus stays.
    const next =
      isButtonHidden || hasReturned || wasRemoved ? (current ?? tabs[tabs.length - hidden.length - 1]) : undefined;
    if (next) this.host.focus(next);
  }

  #showSelectedInMenu(): void {
    this.#overflowItem?.showSelected(this.#tabsInMenu.some(({ element }) => element.classList.contains('kx-selected')));
  }

  /** Undoes all changes to the tabs. */
  #restoreTabs(): void {
    for (const { element, focusElement } of this.#tabs) {
      element.hidden = false;
      element.classList.remove(lastClass);
      findLabel(focusElement)?.style.removeProperty('max-width');
    }
    this.#overflowItem?.remove();
  }
}
