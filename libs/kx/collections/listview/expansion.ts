import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { ExpandedKeySet, type KeySet } from '../../providers/keys/keySet.ts';
import { isArrowLeftKeyEvent, isArrowRightKeyEvent } from '../common/dataCollectionUtils.ts';
import type { ContentHandler } from './content/contentHandler.ts';
import type { ListHost } from './listHost.ts';
import type { ListItem } from './listItems.ts';

/** Request to expand or collapse a group. `event` is the user's event, if any. Quiet requests fire no events. */
interface Request {
  readonly event?: Event | undefined;
  readonly isQuiet?: boolean;
}

interface ExpansionOwner {
  /** Called when a group was expanded, and its rows are shown. */
  handleOpened(): void;
  /** Called when no group is being expanded or collapsed anymore. */
  handleSettled(): void;
  /** Called when a group collapses. */
  handleClosed(group: ListItem): void;
  /** Called when the user expands a group and no listener has canceled that. */
  handleOpening?(group: ListItem, event: Event): void;
  /**
   * Whether events are also fired when the application or its data expand or collapse a group. Listeners can then
   * cancel that too.
   */
  readonly firesAllEvents?: boolean;
}

const isList = (value: unknown): value is readonly unknown[] => Array.isArray(value);

/** Expands and collapses groups. */
export class Expansion {
  /** Keys of groups that are being expanded or collapsed. */
  readonly #changing = new KeyAwareSet<unknown>();

  constructor(
    private readonly host: ListHost,
    private readonly getContent: () => ContentHandler | undefined,
    private readonly owner: ExpansionOwner,
  ) {}

  /** Keys that the user has collapsed since the application set `expanded` to an array of keys. */
  #closed = new KeyAwareSet<unknown>();
  /** Number of times that the application has set `expanded`. */
  #optionVersion = 0;

  get keys(): KeySet {
    const expanded = this.host.read('expanded') ?? [];
    return isList(expanded) ? new ExpandedKeySet(expanded.filter((key) => !this.#closed.has(key))) : expanded;
  }

  /** Whether groups are being expanded or collapsed. */
  get isBusy(): boolean {
    return this.#changing.size > 0;
  }

  get canToggle(): boolean {
    return this.host.read('drillMode') !== 'none';
  }

  isExpanded({ element }: ListItem): boolean {
    return element.classList.contains('kx-expanded');
  }

  toggle(item: ListItem, event?: Event): void {
    if (!item.children || !this.canToggle) return;
    if (this.isExpanded(item)) void this.collapse(item, { event });
    else void this.expand(item, { event });
  }

  /** The left arrow key collapses a group and the right one expands it, in every reading direction. */
  handleKey(key: string, item: ListItem, event: Event): boolean {
    if (!item.children || !this.canToggle) return false;
    const isExpanded = this.isExpanded(item);
    if (!(isExpanded ? isArrowLeftKeyEvent : isArrowRightKeyEvent)(key)) return false;
    this.toggle(item, event);
    return true;
  }

  async expand(item: ListItem, { event, isQuiet }: Request = {}): Promise<void> {
    const { children, element, key } = item;
    const detail = { item: element, key };
    if (!children || this.isExpanded(item) || this.#changing.has(key)) return;
    if (!isQuiet && !this.host.emit('beforeExpand', event, detail)) return;
    if (event) this.owner.handleOpening?.(item, event);
    const version = this.#optionVersion;
    await this.#runChange(item, `Expand item: ${key}`, async () => {
      element.classList.add('kx-expanding');
      const isFilled = await this.getContent()?.expand(item);
      element.classList.remove('kx-expanding');
      const isOutdated = this.#optionVersion !== version && !this.keys.has(key);
      if (!isFilled || isOutdated || this.host.items.get(key) !== item) return;
      this.#show(item, true);
      this.owner.handleOpened();
      if (isQuiet) return;
      await this.host.getPresentation().animateGroup(item, 'expand');
      if (!this.keys.has(key) && this.#optionVersion === version) this.#updateOption(key, true, event);
      this.host.emit('expand', event, detail);
    });
  }

  async collapse(item: ListItem, { event, isQuiet }: Request = {}): Promise<void> {
    const { children, element, key } = item;
    const detail = { item: element, key };
    if (!children || !this.isExpanded(item) || this.#changing.has(key)) return;
    if (!isQuiet && !this.host.emit('beforeCollapse', event, detail)) return;
    await this.#runChange(item, `Collapse item: ${key}`, async () => {
      if (!isQuiet) await this.host.getPresentation().animateGroup(item, 'collapse');
      this.#show(item, false);
      if (isQuiet) return;
      if (event && this.keys.has(key)) this.#updateOption(key, false, event);
      this.host.emit('collapse', event, detail);
    });
  }

  /** Expands a group that was just created if the option contains its key, or if groups can't be collapsed. */
  restore(item: ListItem): void {
    if (item.children && (!this.canToggle || this.keys.has(item.key))) void this.expand(item, { isQuiet: true });
  }

  /** Expands a group again after its rows were removed. */
  reopen(item: ListItem): void {
    if (!this.isExpanded(item)) return;
    this.#show(item, false);
    void this.expand(item, { isQuiet: !this.owner.firesAllEvents });
  }

  /** Applies the option after the application has set it. */
  applyOption(): void {
    this.#closed.clear();
    this.#optionVersion++;
    for (const item of [...this.host.items.all()]) this.#applyOptionTo(item);
  }

  /** Expands or collapses a group to match the option. */
  #applyOptionTo(item: ListItem): void {
    if (!item.children || !this.canToggle) return;
    const request = { isQuiet: !this.owner.firesAllEvents };
    void (this.keys.has(item.key) ? this.expand(item, request) : this.collapse(item, request));
  }

  /** Removes the keys of rows that are gone or no longer have children. */
  remove(keys: readonly unknown[]): void {
    const { keys: expanded } = this;
    const remaining = expanded.isAddAll() ? expanded : expanded.delete(keys);
    if (remaining !== expanded) this.host.write({ expanded: remaining });
  }

  #updateOption(key: unknown, isExpanded: boolean, event?: Event): void {
    if (isList(this.host.read('expanded'))) {
      if (isExpanded) this.#closed.delete(key);
      else this.#closed.add(key);
      return;
    }
    this.host.write({ expanded: isExpanded ? this.keys.add([key]) : this.keys.delete([key]) }, event);
  }

  #show(item: ListItem, isExpanded: boolean): void {
    const { element, focusElement, children } = item;
    if (!isExpanded) this.owner.handleClosed(item);
    element.classList.toggle('kx-expanded', isExpanded);
    element.classList.toggle('kx-collapsed', !isExpanded);
    focusElement.ariaExpanded = `${isExpanded}`;
    if (children) children.hidden = !isExpanded;
    this.host.items.forgetOrder();
    this.host.getPresentation().handleGroup(item, isExpanded);
  }

  async #runChange(item: ListItem, description: string, change: () => Promise<void>): Promise<void> {
    const { key } = item;
    const version = this.#optionVersion;
    this.#changing.add(key);
    try {
      await this.host.tasks.run(description, change);
    } finally {
      this.#changing.delete(key);
    }
    const current = this.host.items.get(key);
    // In the meantime, the application may have changed the option, or the row may have been redrawn.
    if (current && (this.#optionVersion !== version || current !== item)) this.#applyOptionTo(current);
    if (!this.isBusy) this.owner.handleSettled();
  }
}
