import { relocatingSlots } from '../slotRelocation.ts';
import { getLabel, handleSelections, setLabel } from './commands.ts';
import { getSubmenu } from './submenu.ts';

interface CommandRules<Command extends string> {
  readonly isCommand: (name: string) => name is Command;
  readonly labelOf: (command: Command) => string;
  /** Commands that only open a submenu, with the commands in it. */
  readonly groups?: Partial<Record<Command, readonly Command[]>>;
  /** Classes of the icons. */
  readonly icons?: Partial<Record<Command, string>>;
}

/**
 * Commands of a component in a menu. Entries specify the command after the last hyphen of `data-kx-command`, as in
 * "kx-table-sortAsc". Entries without a label get the component's label for the command.
 */
export class MenuCommands<Command extends string> {
  /** Entries whose label was set here, not by the page. These labels are updated when the menu opens again. */
  readonly #ownLabels = new WeakSet<Element>();

  constructor(
    private readonly prefix: string,
    private readonly rules: CommandRules<Command>,
  ) {}

  commandOf(entry: unknown): Command | undefined {
    const name = entry instanceof Element ? (entry.getAttribute('data-kx-command')?.split('-').at(-1) ?? '') : '';
    return this.rules.isCommand(name) ? name : undefined;
  }

  /** Creates an entry: an option, or a list item for menus that are plain lists. */
  createEntry(command: Command, tag: 'kx-option' | 'li' = 'kx-option'): HTMLElement {
    const entry = document.createElement(tag);
    entry.setAttribute('data-kx-command', this.prefix + command);
    this.#setOwnLabel(entry, command);
    return entry;
  }

  /** Sets missing labels and submenus. Must be called before a menu opens. Returns the entries for commands. */
  label(menu: Element): ReadonlyMap<HTMLElement, Command> {
    const find = () => menu.querySelectorAll<HTMLElement>('[data-kx-command]');
    for (const entry of find()) this.#complete(entry);
    const entries = new Map<HTMLElement, Command>();
    for (const entry of find()) {
      const command = this.commandOf(entry);
      if (!command) continue;
      entries.set(entry, command);
      if (getLabel(entry) === '' || this.#ownLabels.has(entry)) this.#setOwnLabel(entry, command);
    }
    return entries;
  }

  /** Runs the commands that the user selects in a menu that is about to open, until it opens for another purpose. */
  handleCommands(
    menu: Element,
    run: (command: Command, event: Event, entry: HTMLElement) => void,
    ended: AbortSignal,
  ): void {
    const handleEntry = (entry: unknown, event: Event) => {
      const command = this.commandOf(entry);
      if (command && entry instanceof HTMLElement) run(command, event, entry);
    };
    handleSelections(menu, handleEntry, ended);
  }

  /** Changes the command of an entry. */
  setCommand(entry: HTMLElement, command: Command): void {
    entry.setAttribute('data-kx-command', this.prefix + command);
    this.setTemporaryLabel(entry, this.rules.labelOf(command));
  }

  /** Changes the label of an entry until the menu opens again. Labels set by the page stay. */
  setTemporaryLabel(entry: HTMLElement, label: string): void {
    if (this.#ownLabels.has(entry)) setLabel(entry, label);
  }

  #setOwnLabel(entry: HTMLElement, command: Command): void {
    setLabel(entry, this.rules.labelOf(command));
    const icon = this.rules.icons?.[command];
    if (icon && !this.#ownLabels.has(entry) && entry.localName === 'kx-option') addIcon(entry, icon);
    this.#ownLabels.add(entry);
  }

  /** Adds a submenu with the group's commands to an entry for a group, unless the page has added one. */
  #complete(entry: HTMLElement): void {
    const command = this.commandOf(entry);
    const members = command && this.rules.groups?.[command];
    if (!members || getSubmenu(entry)) return;
    const isOption = entry.localName === 'kx-option';
    const submenu = document.createElement(isOption ? 'kx-menu' : 'ul');
    submenu.dataset.kxBindingProvider = 'none';
    submenu.append(...members.map((member) => this.createEntry(member, isOption ? 'kx-option' : 'li')));
    relocatingSlots(() => entry.append(submenu));
  }
}

/** Adds an icon, unless the page has set one. */
function addIcon(entry: HTMLElement, className: string): void {
  if (entry.querySelector(':scope > [slot="startIcon"]')) return;
  const icon = document.createElement('span');
  Object.assign(icon, { slot: 'startIcon', className, ariaHidden: 'true' });
  relocatingSlots(() => entry.prepend(icon));
}
