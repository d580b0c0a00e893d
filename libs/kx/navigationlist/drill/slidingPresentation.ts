import type { ListHost } from '../../collections/listview/listHost.ts';
import type { ListItem } from '../../collections/listview/listItems.ts';
import { getUniqueId } from '../../elements/uniqueId.ts';
import { labelOf } from '../navLink.ts';
import type { NavOwner } from '../navOwner.ts';
import { NavPresentation, toGroupKey } from '../navPresentation.ts';
import { LevelHeader } from './levelHeader.ts';

const drilledClass = 'kx-navigationlist-drilled';

const pathTo = (item: ListItem | undefined): readonly ListItem[] => (item ? [...pathTo(item.parent), item] : []);

const labelOfItem = ({ focusElement }: ListItem) => labelOf(focusElement);

/** Shows one level of links at a time. When a group expands, its links slide in. */
export class SlidingPresentation extends NavPresentation {
  readonly #header: LevelHeader;
  readonly #selectedLabel = document.createElement('span');
  /** Expanded groups that lead to the visible level, starting at the top. */
  #path: readonly ListItem[] = [];

  constructor(host: ListHost, owner: NavOwner, signal: AbortSignal) {
    super(host, owner, signal);
    this.#header = new LevelHeader(host, (event) => this.goBack(event), signal);
    this.#selectedLabel.id = getUniqueId();
    this.#selectedLabel.hidden = true;
    this.#selectedLabel.textContent = host.translate('selectedLabel');
    host.root.append(this.#selectedLabel);
    signal.addEventListener('abort', () => {
      this.#selectedLabel.remove();
      for (const { element } of host.items.all()) {
        element.hidden = false;
        element.classList.remove(drilledClass, 'kx-skipfocus');
      }
    });
  }

  protected override get itemRole(): string {
    return 'menuitem';
  }

  override getRole(): string {
    return 'menu';
  }

  override toListKey(key: string): string {
    return toGroupKey(key);
  }

  override finish(item: ListItem): ListItem {
    const finished = super.finish(item);
    if (item.children) {
      item.children.role = 'menu';
      finished.focusElement.ariaHasPopup = 'menu';
    }
    return finished;
  }

  override isShown({ parent }: ListItem): boolean {
    return parent === this.#path.at(-1);
  }

  /** The menu role has no ARIA state for the selection mode. */
  override showSelectionMode(): void {
    this.host.list.ariaMultiSelectable = null;
  }

  override showSelected({ element, focusElement }: ListItem, isSelected: boolean | null): void {
    element.classList.toggle('kx-selected', isSelected === true);
    if (isSelected) focusElement.setAttribute('aria-describedby', this.#selectedLabel.id);
    else focusElement.removeAttribute('aria-describedby');
  }

  override handleRendered(): void {
    const { items } = this.host;
    // The application may have removed groups of the path.
    const removed = this.#path.findIndex((group) => items.get(group.key) !== group);
    if (removed >= 0) this.#path = this.#path.slice(0, removed);
    this.#updateVisibility();
  }

  /** Enters a group that's already expanded. The application can expand several groups, but only one is visible. */
  override press(group: ListItem, _event: Event): boolean {
    if (!group.element.classList.contains('kx-expanded')) return false;
    this.#enter(group);
    return true;
  }

  override goBack(event: Event): boolean {
    const last = this.#path.at(-1);
    if (last) void this.owner.collapse(last, event);
    return last !== undefined;
  }

  override async animateGroup(group: ListItem, action: 'expand' | 'collapse'): Promise<void> {
    // The parent level must be visible before it slides in.
    if (action === 'collapse') this.#leave(group);
    const [name, direction] = action === 'expand' ? ['sliderExpand', 'start'] : ['sliderCollapse', 'end'];
    await this.host.animate(this.host.list, name, { effect: 'slideIn', direction });
  }

  override handleGroup(group: ListItem, isExpanded: boolean): void {
    if (isExpanded) this.#enter(group);
    else this.#leave(group);
  }

  /** Shows the links of a group. Other expanded groups stay expanded, but hidden. */
  #enter(group: ListItem): void {
    const path = pathTo(group);
    if (!path.every(({ element }) => element.classList.contains('kx-expanded'))) return;
    const { host } = this;
    const hadFocus = host.list.contains(document.activeElement);
    this.#path = path;
    host.items.forgetOrder();
    const first = host.items.shown.find(({ isFocusable }) => isFocusable);
    // The link that has the focus is about to be hidden.
    if (hadFocus && first) host.focus(first);
    this.#updateVisibility();
  }

  #leave(group: ListItem): void {
    const index = this.#path.indexOf(group);
    if (index < 0) return;
    const { host } = this;
    const hadFocus = host.root.contains(document.activeElement);
    this.#path = this.#path.slice(0, index);
    this.#updateVisibility();
    if (hadFocus) host.focus(group);
    if (group.children) group.children.hidden = true;
  }

  #updateVisibility(): void {
    const { items } = this.host;
    const path = this.#path;
    for (const item of items.all()) {
      const isDrilled = path.includes(item);
      // Items of groups outside the path are hidden together with their group.
      const isHidden = !isDrilled && item.parent !== path.at(-1) && (!item.parent || path.includes(item.parent));
      item.element.hidden = isHidden;
      item.element.classList.toggle(drilledClass, isDrilled);
      item.element.classList.toggle('kx-skipfocus', isDrilled || !item.isFocusable);
    }
    items.forgetOrder();
    const { rootLabel, hierarchyMenuThreshold: threshold } = this.owner.settings;
    const title = (level: number) => {
      const group = path[level - 1];
      return group ? labelOfItem(group) : rootLabel;
    };
    const menuEntries = path.map((group, level) => ({
      label: title(level),
      depth: level,
      choose: (event: Event) => void this.#collapseFrom(group, event),
    }));
    this.#header.show(title(path.length), menuEntries, threshold >= 0 && path.length >= threshold);
  }

  /**
   * Collapses a group and all expanded groups below it, deepest first. Stops if a listener prevents one from
   * collapsing.
   */
  async #collapseFrom(group: ListItem, event: Event): Promise<void> {
    await this.host.tasks.run('going back several levels', async () => {
      let last = this.#path.at(-1);
      while (last && this.#path.includes(group)) {
        await this.owner.collapse(last, event);
        if (this.signal.aborted || this.#path.at(-1) === last) return;
        last = this.#path.at(-1);
      }
    });
  }
}
