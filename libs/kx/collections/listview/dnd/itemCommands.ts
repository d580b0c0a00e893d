import { isMetaKeyPressed } from '../../../kernel/dom/domUtils.ts';
import { fillCommands, handleCommands, setCommandState } from '../../../widget/contextMenu/commands.ts';
import type { ListItem } from '../listItems.ts';
import type { DndHooks, DndList } from './hooks.ts';

const positions = { paste: 'inside', pasteBefore: 'before', pasteAfter: 'after' } as const;

type Paste = keyof typeof positions;
type Command = 'cut' | 'copy' | Paste;

/** Moves items by cutting and pasting them, if the application's menu offers these commands. */
export class ItemCommands {
  #cutItems: readonly ListItem[] = [];
  /** Item for which the menu was opened last. */
  #menuItem: ListItem | undefined;
  /** Aborted when the menu opens again. */
  #menuListening = new AbortController();

  constructor(
    private readonly list: DndList,
    private readonly hooks: DndHooks,
  ) {}

  /** Labels the commands in a menu that is about to open, and enables those that the item allows. */
  prepare(menu: HTMLElement, menuItem: ListItem | undefined): void {
    const item = menuItem && this.hooks.IsRow(menuItem) ? menuItem : undefined;
    this.#menuListening.abort();
    this.#menuListening = new AbortController();
    this.#menuItem = item;
    const commands = this.#labelCommands(menu);
    if (this.hooks.IsItemReOrdering()) {
      for (const [command, entry] of commands) setCommandState(entry, false, !item || !this.#allows(command, item));
    }
    if (item)
      handleCommands(menu, commands, (command, event) => this.#run(command, item, event), this.#menuListening.signal);
  }

  /** Returns whether the key had an effect. */
  handleKey(event: KeyboardEvent, menu: HTMLElement | null): boolean {
    const key = event.key.toLowerCase();
    const { currentItem } = this.list;
    if (!isMetaKeyPressed(event) || !['x', 'c', 'v'].includes(key)) return false;
    if (!currentItem || !this.hooks.IsRow(currentItem)) return false;
    const offered = menu ? this.#labelCommands(menu) : new Map<Command, HTMLElement>();
    if (offered.size === 0) return false;
    // Keys act on the current item, not on the one for which a menu was opened earlier.
    this.#menuItem = undefined;
    if (key === 'v') return this.#pasteByKey(event, currentItem, offered);
    const command = key === 'x' ? 'cut' : 'copy';
    if (!offered.has(command)) return false;
    this.#run(command, currentItem, event);
    return true;
  }

  /** Marks the cut items, including those that were redrawn. */
  markCutItems(): void {
    for (const element of this.#cutElements) element.classList.add(this.hooks.GetCutStyleClass());
  }

  reset(): void {
    this.#menuListening.abort();
    this.#menuItem = undefined;
    this.#setCut([]);
  }

  #labelCommands(menu: HTMLElement): ReadonlyMap<Command, HTMLElement> {
    return fillCommands(menu, this.hooks.GetCommandPrefix(), {
      cut: this.list.translate('labelCut'),
      copy: this.list.translate('labelCopy'),
      paste: this.list.translate('labelPaste'),
      pasteBefore: this.list.translate('labelPasteBefore'),
      pasteAfter: this.list.translate('labelPasteAfter'),
    });
  }

  /** Items can't be pasted into or next to themselves. */
  #allows(command: Command, { element, children }: ListItem): boolean {
    if (command === 'cut' || command === 'copy') return !children;
    const cut = this.#cutElements;
    const canPaste = cut.length > 0 && !cut.some((each) => each.contains(element));
    return canPaste && (command === 'paste') === (children !== undefined);
  }

  #run(command: Command, item: ListItem, event: Event): void {
    // While the menu was open, the row may have been redrawn or removed.
    const [element] = this.list.items.elementsOf([item]);
    if (!element) return;
    const menuElement = this.#menuItem && element;
    if (command === 'cut') this.#setCut(this.hooks.GetCutItems(event, menuElement));
    else if (command === 'copy') this.list.emit('copy', event, { items: getAffectedItems(this.list, menuElement) });
    else this.#paste(command, element, event);
  }

  #pasteByKey(event: KeyboardEvent, item: ListItem, offered: ReadonlyMap<Command, HTMLElement>): boolean {
    if (this.#cutElements.length === 0) {
      this.list.emit('paste', event, { item: item.element });
      return false;
    }
    const pastes: readonly Paste[] = ['paste', 'pasteBefore', 'pasteAfter'];
    const command = pastes.find((each) => offered.has(each) && this.#allows(each, item));
    if (command) this.#paste(command, item.element, event);
    return command !== undefined;
  }

  #paste(command: Paste, element: HTMLElement, event: Event): void {
    const items = this.#cutElements;
    this.#menuItem = undefined;
    this.#setCut([]);
    if (items.length === 0) return;
    this.list.emit('reorder', event, this.hooks.CreateReorderPayload(items, positions[command], element));
  }

  get #cutElements(): readonly HTMLElement[] {
    return this.list.items.elementsOf(this.#cutItems);
  }

  #setCut(elements: readonly HTMLElement[]): void {
    const className = this.hooks.GetCutStyleClass();
    for (const element of this.#cutElements) element.classList.remove(className);
    this.#cutItems = elements.flatMap((element) => this.list.items.at(element) ?? []);
    this.markCutItems();
  }
}

/** Returns the selected items. If the menu was opened for an item that isn't selected, returns only that item. */
export function getAffectedItems(list: DndList, menuItem: HTMLElement | undefined): readonly HTMLElement[] {
  const selected = list.selectedItems.map(({ element }) => element);
  if (menuItem && !selected.includes(menuItem)) return [menuItem];
  return selected;
}
