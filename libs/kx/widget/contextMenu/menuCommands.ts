import { getLabel, setLabel } from './commands.ts';

/**
 * The commands of a component in a menu: entries name them behind the last dash of `data-kx-command`, as in
 * "kx-table-sortAsc". Entries of the page that say nothing themselves get the component's words for it.
 */
export class MenuCommands<Command extends string> {
  /** What has its words from here, and follows the language. */
  readonly #worded = new WeakSet<Element>();

  constructor(
    private readonly prefix: string,
    private readonly isCommand: (name: string) => name is Command,
    private readonly wordsOf: (command: Command) => string,
  ) {}

  commandOf(entry: unknown): Command | undefined {
    const name = entry instanceof Element ? (entry.getAttribute('data-kx-command')?.split('-').at(-1) ?? '') : '';
    return this.isCommand(name) ? name : undefined;
  }

  make(command: Command): HTMLElement {
    const entry = document.createElement('kx-option');
    entry.setAttribute('data-kx-command', this.prefix + command);
    entry.append(this.wordsOf(command));
    this.#worded.add(entry);
    return entry;
  }

  /** Called before a menu opens. Returns the entries that stand for commands. */
  label(menu: Element): ReadonlyMap<HTMLElement, Command> {
    const entries = new Map<HTMLElement, Command>();
    for (const entry of menu.querySelectorAll<HTMLElement>('[data-kx-command]')) {
      const command = this.commandOf(entry);
      if (!command) continue;
      entries.set(entry, command);
      if (getLabel(entry) === '') this.#worded.add(entry);
      if (this.#worded.has(entry)) setLabel(entry, this.wordsOf(command));
    }
    return entries;
  }

  /** Has an entry stand for another command from now on. */
  turnInto(entry: HTMLElement, command: Command): void {
    entry.setAttribute('data-kx-command', this.prefix + command);
    if (this.#worded.has(entry)) setLabel(entry, this.wordsOf(command));
  }
}
