import { BridgedElement } from '../../elements/bridgedElement.ts';
import { getSlotAssignment } from '../../elements/slots.ts';
import { relocatingSlots } from '../slotRelocation.ts';
import { getSubmenu } from './submenu.ts';

/**
 * Finds the entries of a page's menu that stand for a component's own commands, such as `data-kx-command="paste-before"`
 * with or without the component's prefix, and gives them their labels and ids: "kxlistpastebefore" for "kx-list-".
 * Commands go by the names of their labels.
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

/** What holds the words of an entry: of list items, the link in it. */
const holderOf = (item: HTMLElement) =>
  item.localName === 'kx-option' ? item : (item.querySelector(':scope > a') ?? item);

/** Icons and the like stand in slots of their own. */
function contentOf(holder: Element): readonly ChildNode[] {
  const submenu = getSubmenu(holder);
  return [...holder.childNodes].filter((node) => node !== submenu && getSlotAssignment(node) === '');
}

const textOf = (nodes: readonly Node[]) => nodes.map(({ textContent }) => textContent).join('');

export const getLabel = (item: HTMLElement): string => textOf(contentOf(holderOf(item))).trim();

/** Icons of the page stay. */
export function setLabel(item: HTMLElement, label: string): void {
  const found = holderOf(item);
  const isBare = found === item && item.localName !== 'kx-option';
  const holder = isBare ? item.insertBefore(document.createElement('a'), getSubmenu(item)) : found;
  const content = contentOf(holder);
  if (textOf(content) === label) return;
  relocatingSlots(() => {
    for (const node of content) node.remove();
    holder.insertBefore(document.createTextNode(label), getSubmenu(holder));
  });
}

export function setCommandState(item: HTMLElement, isHidden: boolean, isDisabled: boolean): void {
  item.hidden = isHidden;
  // Keys must not lead to what is hidden.
  const cannotBeChosen = isHidden || isDisabled;
  if (item instanceof BridgedElement) item.setProperty('disabled', cannotBeChosen);
  else item.classList.toggle('kx-disabled', cannotBeChosen);
}

/** What began last to follow a menu. Components may share one. */
const followers = new WeakMap<Element, AbortController>();

/** Carries out what the user chooses in a menu that opens now, until it opens for something else or the signal aborts. */
export function followCommands<Command extends string>(
  menu: HTMLElement,
  items: ReadonlyMap<Command, HTMLElement>,
  run: (command: Command, event: Event) => void,
  ended: AbortSignal,
): void {
  const choose = (chosen: unknown, event: Event) => {
    for (const [command, item] of items) if (item === chosen) run(command, event);
  };
  followChoices(menu, choose, ended);
}

/** The same for each entry that the user chooses, whatever it stands for. */
export function followChoices(menu: Element, choose: (entry: unknown, event: Event) => void, ended: AbortSignal): void {
  followers.get(menu)?.abort();
  const opening = new AbortController();
  followers.set(menu, opening);
  const hear = (event: Event) =>
    choose(event instanceof CustomEvent && event.type === 'kxselect' ? event.detail.item : event.target, event);
  const signal = AbortSignal.any([opening.signal, ended]);
  for (const type of ['kxAction', 'kxselect']) menu.addEventListener(type, hear, { signal });
}
