import { BridgedElement } from '../../elements/bridgedElement.ts';
import { getSlotAssignment } from '../../elements/slots.ts';
import { relocatingSlots } from '../slotRelocation.ts';
import { getSubmenu } from './submenu.ts';

/**
 * Finds the entries for a component's commands in a menu of the page, and sets their labels and ids. Entries specify a
 * command in `data-kx-command`, such as "paste-before", with or without the component's prefix. With the prefix
 * "kx-list-", the id of this entry is "kxlistpastebefore". The commands are the keys of `labels`.
 */
export function fillCommands<Command extends string>(
  menu: Element,
  prefix: string,
  labels: Readonly<Record<Command, string>>,
): ReadonlyMap<Command, HTMLElement> {
  const plain = (name: string) => name.replaceAll('-', '').toLowerCase();
  const commands = new Map<Command, HTMLElement>();
  for (const item of menu.querySelectorAll<HTMLElement>('[data-kx-command]')) {
    const name = plain(item.dataset.kxCommand?.replace(prefix, '') ?? '');
    for (const command in labels) {
      if (plain(command) !== name) continue;
      item.id = plain(prefix) + name;
      setLabel(item, labels[command]);
      commands.set(command, item);
    }
  }
  return commands;
}

/** Returns the element that contains the label of an entry. In list items, this is the link. */
const findLabelElement = (item: HTMLElement) =>
  item.localName === 'kx-option' ? item : (item.querySelector(':scope > a') ?? item);

/** Returns the nodes of the label. Icons are in separate slots. */
function contentOf(holder: Element): readonly ChildNode[] {
  const submenu = getSubmenu(holder);
  return [...holder.childNodes].filter((node) => node !== submenu && getSlotAssignment(node) === '');
}

const textOf = (nodes: readonly Node[]) => nodes.map(({ textContent }) => textContent).join('');

export const getLabel = (item: HTMLElement): string => textOf(contentOf(findLabelElement(item))).trim();

/** Sets the label of an entry, and keeps its icons. */
export function setLabel(item: HTMLElement, label: string): void {
  const labelElement = findLabelElement(item);
  const isBare = labelElement === item && item.localName !== 'kx-option';
  const contentElement = isBare ? item.insertBefore(document.createElement('a'), getSubmenu(item)) : labelElement;
  const content = contentOf(contentElement);
  if (textOf(content) === label) return;
  relocatingSlots(() => {
    for (const node of content) node.remove();
    contentElement.insertBefore(document.createTextNode(label), getSubmenu(contentElement));
  });
}

export function setCommandState(item: HTMLElement, isHidden: boolean, isDisabled: boolean): void {
  item.hidden = isHidden;
  // Disables hidden entries, so that the arrow keys skip them.
  const cannotBeChosen = isHidden || isDisabled;
  if (item instanceof BridgedElement) item.setProperty('disabled', cannotBeChosen);
  else item.classList.toggle('kx-disabled', cannotBeChosen);
}

/** Controllers that end the listeners on a menu when it opens again. Components may share a menu. */
const menuListeners = new WeakMap<Element, AbortController>();

/**
 * Runs the commands that the user selects in a menu that is about to open. Ends when the menu opens for another
 * purpose, or when the signal is aborted.
 */
export function handleCommands<Command extends string>(
  menu: HTMLElement,
  items: ReadonlyMap<Command, HTMLElement>,
  run: (command: Command, event: Event) => void,
  ended: AbortSignal,
): void {
  const handleEntry = (selectedEntry: unknown, event: Event) => {
    for (const [command, item] of items) if (item === selectedEntry) run(command, event);
  };
  handleSelections(menu, handleEntry, ended);
}

/** Same as `handleCommands`, but for all entries that the user selects. */
export function handleSelections(
  menu: Element,
  onSelect: (entry: unknown, event: Event) => void,
  ended: AbortSignal,
): void {
  menuListeners.get(menu)?.abort();
  const controller = new AbortController();
  menuListeners.set(menu, controller);
  const handleChoice = (event: Event) =>
    onSelect(event instanceof CustomEvent && event.type === 'kxselect' ? event.detail.item : event.target, event);
  const signal = AbortSignal.any([controller.signal, ended]);
  for (const type of ['kxAction', 'kxselect']) menu.addEventListener(type, handleChoice, { signal });
}
