import { fillCommands, setCommandState } from '../../widget/contextMenu/commands.ts';
import { placeBeside } from './order.ts';
import { canChoose, type TileCommand } from './tileCommands.ts';
import type { TileHost } from './tileHost.ts';

const cutClass = 'kx-masonrylayout-tile-cut';

/** Moves tiles by the commands of a menu, which fingers and keys reach as well. */
export class TileMenu {
  #cut: HTMLElement | undefined;
  /** Ends with the menu that is open. */
  #opening = new AbortController();

  constructor(
    private readonly host: TileHost,
    private readonly translate: (key: string) => string,
  ) {}

  /** Offers what can be done with a tile, and nothing without one. Returns whether the menu has anything to show. */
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
    this.#opening.abort();
    this.#opening = new AbortController();
    if (tile) this.#listen(menu, items, tile);
    return [...menu.querySelectorAll<HTMLElement>('kx-option, li')].some(({ hidden }) => !hidden);
  }

  stop(): void {
    this.#opening.abort();
    this.#setCut(undefined);
  }

  /** Other layouts may share the menu. */
  #listen(menu: HTMLElement, items: ReadonlyMap<TileCommand, HTMLElement>, tile: HTMLElement): void {
    const { signal } = this.#opening;
    const choose = (event: Event) => {
      const chosen = event instanceof CustomEvent && event.type === 'kxselect' ? event.detail.item : event.target;
      for (const [command, item] of items) if (item === chosen) this.#run(command, tile, event);
    };
    for (const type of ['kxAction', 'kxselect']) menu.addEventListener(type, choose, { signal });
    for (const type of ['kxClose', 'kxclose']) menu.addEventListener(type, () => this.#opening.abort(), { signal });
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
    host.tellReordered(cut, fromIndex, event);
  }

  #setCut(tile: HTMLElement | undefined): void {
    this.#cut?.classList.remove(cutClass);
    this.#cut = tile;
    tile?.classList.add(cutClass);
  }
}
