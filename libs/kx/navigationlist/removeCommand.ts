import { fillCommands, setCommandState } from '../widget/contextMenu/commands.ts';

/** The command of a page's menu that removes the tab for which it was opened. */
export class RemoveCommand {
  /** Ends when the menu closes. */
  #opening = new AbortController();

  /** Called before the menu opens. Without `remove`, the tab has to stay. */
  offer(menu: HTMLElement, label: string, remove: ((event: Event) => void) | undefined): void {
    this.#opening.abort();
    this.#opening = new AbortController();
    const { signal } = this.#opening;
    const entry = fillCommands(menu, 'kx-tabbar-', { remove: label }).get('remove');
    if (!entry) return;
    setCommandState(entry, !remove, !remove);
    const choose = (event: Event) => {
      const chosen = event instanceof CustomEvent && event.type === 'kxselect' ? event.detail.item : event.target;
      if (chosen === entry) remove?.(event);
    };
    for (const type of ['kxAction', 'kxselect']) menu.addEventListener(type, choose, { signal });
    for (const type of ['kxClose', 'kxclose']) menu.addEventListener(type, () => this.stop(), { signal });
  }

  stop(): void {
    this.#opening.abort();
  }
}
