import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { ExpandedKeySet, type KeySet } from '../../providers/keys/keySet.ts';
import { isArrowLeftKeyEvent, isArrowRightKeyEvent } from '../common/dataCollectionUtils.ts';
import type { ContentHandler } from './content/contentHandler.ts';
import type { ListHost } from './listHost.ts';
import type { ListItem } from './listItems.ts';

/** Who opens or closes a group. Nothing is told of what the list does by itself. */
interface Request {
  readonly event?: Event | undefined;
  readonly isQuiet?: boolean;
}

interface ExpansionOwner {
  /** Called when the rows of a group can no longer be seen. */
  handleClosed(group: ListItem): void;
  /** Called when the user opens a group and no listener objects. */
  handleOpening?(group: ListItem, event: Event): void;
  /** Whether listeners also hear of what the page or its data open and close, and can object to it. */
  readonly tellsAll?: boolean;
}

const isList = (value: unknown): value is readonly unknown[] => Array.isArray(value);

/** Opens and closes groups. */
export class Expansion {
  /** Groups that open or close right now. */
  readonly #moving = new KeyAwareSet<unknown>();

  constructor(
    private readonly host: ListHost,
    private readonly getContent: () => ContentHandler | undefined,
    private readonly owner: ExpansionOwner,
  ) {}

  /** Of a list of keys that the page gave: those that the user has closed since. */
  #closed = new KeyAwareSet<unknown>();
  /** Counts how often the page has written the option. */
  #writes = 0;

  get keys(): KeySet {
    const expanded = this.host.read('expanded') ?? [];
    return isList(expanded) ? new ExpandedKeySet(expanded.filter((key) => !this.#closed.has(key))) : expanded;
  }

  get isPossible(): boolean {
    return this.host.read('drillMode') !== 'none';
  }

  isExpanded({ element }: ListItem): boolean {
    return element.classList.contains('kx-expanded');
  }

  toggle(item: ListItem, event?: Event): void {
    if (!item.children || !this.isPossible) return;
    if (this.isExpanded(item)) void this.collapse(item, { event });
    else void this.expand(item, { event });
  }

  /** In every reading direction, the left arrow key closes a group and the right one opens it. */
  handleKey(key: string, item: ListItem, event: Event): boolean {
    if (!item.children || !this.isPossible) return false;
    const isExpanded = this.isExpanded(item);
    if (!(isExpanded ? isArrowLeftKeyEvent : isArrowRightKeyEvent)(key)) return false;
    this.toggle(item, event);
    return true;
  }

  async expand(item: ListItem, { event, isQuiet }: Request = {}): Promise<void> {
    const { children, element, key } = item;
    const detail = { item: element, key };
    if (!children || this.isExpanded(item) || this.#moving.has(key)) return;
    if (!isQuiet && !this.host.emit('beforeExpand', event, detail)) return;
    if (event) this.owner.handleOpening?.(item, event);
    const writes = this.#writes;
    await this.#move(item, `Expand item: ${key}`, async () => {
      element.classList.add('kx-expanding');
      const isFilled = await this.getContent()?.expand(item);
      element.classList.remove('kx-expanding');
      const isUnwanted = this.#writes !== writes && !this.keys.has(key);
      if (!isFilled || isUnwanted || this.host.items.get(key) !== item) return;
      this.#show(item, true);
      if (isQuiet) return;
      await this.host.getForm().animateGroup(item, 'expand');
      if (!this.keys.has(key) && this.#writes === writes) this.#write(key, true, event);
      this.host.emit('expand', event, detail);
    });
  }

  async collapse(item: ListItem, { event, isQuiet }: Request = {}): Promise<void> {
    const { children, element, key } = item;
    const detail = { item: element, key };
    if (!children || !this.isExpanded(item) || this.#moving.has(key)) return;
    if (!isQuiet && !this.host.emit('beforeCollapse', event, detail)) return;
    await this.#move(item, `Collapse item: ${key}`, async () => {
      if (!isQuiet) await this.host.getForm().animateGroup(item, 'collapse');
      this.#show(item, false);
      if (isQuiet) return;
      if (event && this.keys.has(key)) this.#write(key, false, event);
      this.host.emit('collapse', event, detail);
    });
  }

  /** Opens a group that has just come onto the page, where it was open before. */
  restore(item: ListItem): void {
    if (item.children && (!this.isPossible || this.keys.has(item.key))) void this.expand(item, { isQuiet: true });
  }

  /** Opens a group again whose rows are gone. */
  reopen(item: ListItem): void {
    const wasExpanded = this.isExpanded(item);
    this.#show(item, false);
    if (wasExpanded) void this.expand(item, { isQuiet: !this.owner.tellsAll });
  }

  /** Takes over what the page wrote into the option. */
  follow(): void {
    this.#closed.clear();
    this.#writes++;
    for (const item of [...this.host.items.all()]) this.#fit(item);
  }

  /** Opens or closes a group as the option says. */
  #fit(item: ListItem): void {
    if (!item.children || !this.isPossible) return;
    const request = { isQuiet: !this.owner.tellsAll };
    void (this.keys.has(item.key) ? this.expand(item, request) : this.collapse(item, request));
  }

  /** Forgets rows that are gone, or have none below them any more. */
  remove(keys: readonly unknown[]): void {
    const { keys: expanded } = this;
    const others = expanded.isAddAll() ? expanded : expanded.delete(keys);
    if (others !== expanded) this.host.write({ expanded: others });
  }

  #write(key: unknown, isExpanded: boolean, event?: Event): void {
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
    this.host.getForm().handleGroup(item, isExpanded);
  }

  async #move(item: ListItem, description: string, change: () => Promise<void>): Promise<void> {
    const { key } = item;
    const writes = this.#writes;
    this.#moving.add(key);
    try {
      await this.host.tasks.during(description, change);
    } finally {
      this.#moving.delete(key);
    }
    const current = this.host.items.get(key);
    // The page may want it the other way by now, or the row was redrawn.
    if (current && (this.#writes !== writes || current !== item)) this.#fit(current);
  }
}
