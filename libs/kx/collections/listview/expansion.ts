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

const isList = (value: unknown): value is readonly unknown[] => Array.isArray(value);

/** Opens and closes groups. */
export class Expansion {
  /** Groups that open or close right now. */
  readonly #moving = new KeyAwareSet<unknown>();

  constructor(
    private readonly host: ListHost,
    private readonly getContent: () => ContentHandler | undefined,
    /** Called when the rows of a group can no longer be seen. */
    private readonly handleClosed: (group: ListItem) => void,
  ) {}

  /** Of a list of keys that the page gave: those that the user has closed since. */
  #closed = new KeyAwareSet<unknown>();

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
    if (!isQuiet && !this.host.tell('beforeExpand', event, detail)) return;
    await this.#move(item, `Expand item: ${key}`, async () => {
      element.classList.add('kx-expanding');
      const isFilled = await this.getContent()?.expand(item);
      element.classList.remove('kx-expanding');
      if (!isFilled || this.host.items.get(key) !== item) return;
      this.#show(item, true);
      if (isQuiet) return;
      await this.host.getForm().animateGroup(item, 'expand');
      if (!this.keys.has(key)) this.#write(key, true, event);
      this.host.tell('expand', event, detail);
    });
  }

  async collapse(item: ListItem, { event, isQuiet }: Request = {}): Promise<void> {
    const { children, element, key } = item;
    const detail = { item: element, key };
    if (!children || !this.isExpanded(item) || this.#moving.has(key)) return;
    if (!isQuiet && !this.host.tell('beforeCollapse', event, detail)) return;
    await this.#move(item, `Collapse item: ${key}`, async () => {
      if (!isQuiet) await this.host.getForm().animateGroup(item, 'collapse');
      this.#show(item, false);
      if (isQuiet) return;
      if (event && this.keys.has(key)) this.#write(key, false, event);
      this.host.tell('collapse', event, detail);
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
    if (wasExpanded) void this.expand(item, { isQuiet: true });
  }

  /** Takes over what the page wrote into the option. */
  follow(): void {
    this.#closed.clear();
    if (!this.isPossible) return;
    for (const item of [...this.host.items.all()]) {
      if (!item.children) continue;
      void (this.keys.has(item.key) ? this.expand(item, { isQuiet: true }) : this.collapse(item, { isQuiet: true }));
    }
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
    if (!isExpanded) this.handleClosed(item);
    element.classList.toggle('kx-expanded', isExpanded);
    element.classList.toggle('kx-collapsed', !isExpanded);
    focusElement.ariaExpanded = `${isExpanded}`;
    if (children) children.hidden = !isExpanded;
    this.host.items.forgetOrder();
    this.host.getForm().handleGroup(item, isExpanded);
  }

  async #move({ key }: ListItem, description: string, change: () => Promise<void>): Promise<void> {
    this.#moving.add(key);
    try {
      await this.host.tasks.during(description, change);
    } finally {
      this.#moving.delete(key);
    }
  }
}
