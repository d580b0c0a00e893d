import { relocatingSlots } from '../slotRelocation.ts';
import { followChoices, getLabel, setLabel } from './commands.ts';
import { getSubmenu } from './submenu.ts';

interface CommandRules<Command extends string> {
  readonly isCommand: (name: string) => name is Command;
  readonly wordsOf: (command: Command) => string;
  /** Entries that only lead to others, which stand below them. */
  readonly groups?: Partial<Record<Command, readonly Command[]>>;
  /** The classes of what stands before the words. */
  readonly icons?: Partial<Record<Command, string>>;
}

/**
 * The commands of a component in a menu: entries name them behind the last dash of `data-kx-command`, as in
 * "kx-table-sortAsc". Entries of the page that say nothing themselves get the component's words for it.
 */
export class MenuCommands<Command extends string> {
  /** What has its words from here, and follows the language. */
  readonly #worded = new WeakSet<Element>();

  constructor(
    private readonly prefix: string,
    private readonly rules: CommandRules<Command>,
  ) {}

  commandOf(entry: unknown): Command | undefined {
    const name = entry instanceof Element ? (entry.getAttribute('data-kx-command')?.split('-').at(-1) ?? '') : '';
    return this.rules.isCommand(name) ? name : undefined;
  }

  /** An option or, for menus that are plain lists, a list item. */
  make(command: Command, tag: 'kx-option' | 'li' = 'kx-option'): HTMLElement {
    const entry = document.createElement(tag);
    entry.setAttribute('data-kx-command', this.prefix + command);
    this.#word(entry, command);
    return entry;
  }

  /** Called before a menu opens. Returns the entries that stand for commands. */
  label(menu: Element): ReadonlyMap<HTMLElement, Command> {
    const find = () => menu.querySelectorAll<HTMLElement>('[data-kx-command]');
    for (const entry of find()) this.#complete(entry);
    const entries = new Map<HTMLElement, Command>();
    for (const entry of find()) {
      const command = this.commandOf(entry);
      if (!command) continue;
      entries.set(entry, command);
      if (getLabel(entry) === '' || this.#worded.has(entry)) this.#word(entry, command);
    }
    return entries;
  }

  /** Carries out what the user chooses in a menu that opens now, until it opens for something else. */
  follow(menu: Element, run: (command: Command, event: Event, entry: HTMLElement) => void, ended: AbortSignal): void {
    const choose = (entry: unknown, event: Event) => {
      const command = this.commandOf(entry);
      if (command && entry instanceof HTMLElement) run(command, event, entry);
    };
    followChoices(menu, choose, ended);
  }

  /** Has an entry stand for another command from now on. */
  turnInto(entry: HTMLElement, command: Command): void {
    entry.setAttribute('data-kx-command', this.prefix + command);
    this.reword(entry, this.rules.wordsOf(command));
  }

  /** Until the menu opens again. Words of the page stay. */
  reword(entry: HTMLElement, words: string): void {
    if (this.#worded.has(entry)) setLabel(entry, words);
  }

  #word(entry: HTMLElement, command: Command): void {
    setLabel(entry, this.rules.wordsOf(command));
    const icon = this.rules.icons?.[command];
    if (icon && !this.#worded.has(entry) && entry.localName === 'kx-option') addIcon(entry, icon);
    this.#worded.add(entry);
  }

  /** Puts the other commands below an entry that stands for a group, unless the page has done so. */
  #complete(entry: HTMLElement): void {
    const command = this.commandOf(entry);
    const members = command && this.rules.groups?.[command];
    if (!members || getSubmenu(entry)) return;
    const isOption = entry.localName === 'kx-option';
    const submenu = document.createElement(isOption ? 'kx-menu' : 'ul');
    submenu.dataset.kxBindingProvider = 'none';
    submenu.append(...members.map((member) => this.make(member, isOption ? 'kx-option' : 'li')));
    relocatingSlots(() => entry.append(submenu));
  }
}

/** Icons of the page stay. */
function addIcon(entry: HTMLElement, className: string): void {
  if (entry.querySelector(':scope > [slot="startIcon"]')) return;
  const icon = document.createElement('span');
  Object.assign(icon, { slot: 'startIcon', className, ariaHidden: 'true' });
  relocatingSlots(() => entry.prepend(icon));
}
