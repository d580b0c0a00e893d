import { fillCommands, handleCommands, setCommandState } from '../../widget/contextMenu/commands.ts';
import { placeBeside } from './order.ts';
import { canChoose, type TileCommand } from './tileCommands.ts';
import type { TileHost } from './tileHost.ts';

const cutClass = 'kx-masonrylayout-tile-cut';

/** Moves tiles with the commands of a context menu, for touch and keyboard users. */
export class TileMenu {
  #cut: HTMLElement | undefined;
  /** Removes the listeners for the menu's commands when the menu opens again. */
  #commandListeners = new AbortController();

  constructor(
    private readonly host: TileHost,
    private readonly translate: (key: string) => string,
  ) {}

  /**
   * Updates the commands for a tile, or hides them if there is no tile. Returns whether the menu has any visible items.
   */
  prepare(menu: HTMLElement, tile: HTMLElement | undefined): boolean {
    const items = fillCommands(menu, 'kx-masonrylayout-', {
      cut: this.translate('labelCut'),
      pasteBefore: this.translate('labelPasteBefore'),
      pasteAfter: this.translate('labelPasteAfter'),
    });
    const tiles = this.host.getTiles();
    for (const [command, item] of items) {
      setCommandState(item, !tile, !tile || !canChoose(command, tiles, this.#cut, tile));
    }
    this.#commandListeners.abort();
    this.#commandListeners = new AbortController();
    if (tile)
      handleCommands(menu, items, (command, event) => this.#run(command, tile, event), this.#commandListeners.signal);
    return [...menu.querySelectorAll<HTMLElement>('kx-option, li')].some(({ hidden }) => !hidden);
  }

  stop(): void {
    this.#commandListeners.abort();
    this.#setCut(undefined);
  }

  #run(command: TileCommand, tile: HTMLElement, event: Event): void {
    if (command === 'cut') {
      this.#setCut(tile);
      return;
    }
    const { host } = this;
    const cut = this.#cut;
    const fromIndex = cut ? host.getTiles().indexOf(cut) : -1;
    if (!cut || fromIndex < 0 || !host.askToReorder(cut, event)) return;
    this.#setCut(undefined);
    host.arrange(placeBeside(host.getTiles(), cut, tile, command === 'pasteBefore' ? 'before' : 'after'));
    host.notifyReordered(cut, fromIndex, event);
  }

  #setCut(tile: HTMLElement | undefined): void {
    this.#cut?.classList.remove(cutClass);
    this.#cut = tile;
    tile?.classList.add(cutClass);
  }
}
