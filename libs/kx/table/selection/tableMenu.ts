import '../../controls/menu/menu.ts';
import { MenuCommands } from '../../widget/contextMenu/menuCommands.ts';
import type { TableHost } from '../host.ts';
import type { TablePart } from '../parts.ts';

const texts = {
  sort: 'labelSort',
  sortAsc: 'labelSortAsc',
  sortDsc: 'labelSortDsc',
  resize: 'labelResizeColumn',
  enableNonContiguousSelection: 'labelEnableNonContiguousSelection',
  disableNonContiguousSelection: 'labelDisableNonContiguousSelection',
} as const;

type Kind = keyof typeof texts;

const isKind = (name: string): name is Kind => name in texts;

/** Sorts and sizes the column that the menu was opened on. The page may bring its own menu with the same commands. */
export class TableMenu implements TablePart {
  #own: HTMLElementTagNameMap['kx-menu'] | undefined;
  readonly #known = new WeakSet<Element>();
  readonly #commands: MenuCommands<Kind>;
  #column: number | undefined;

  constructor(private readonly host: TableHost) {
    this.#commands = new MenuCommands('kx-table-', isKind, (kind) => host.translate(texts[kind]));
  }

  attach(ended: AbortSignal): void {
    ended.addEventListener('abort', () => this.#own?.remove());
  }

  /** The table's own menu, where it has anything to offer. */
  get own(): Element | null {
    const { columns, root, id } = this.host;
    const canSort = columns.all.some(({ sortable }) => sortable === 'enabled');
    const canResize = columns.all.some(({ resizable }) => resizable === 'enabled');
    if (!this.#own && (canSort || canResize)) {
      const menu = document.createElement('kx-menu');
      menu.id = `${id}_contextmenu`;
      menu.dataset.kxBindingProvider = 'none';
      menu.style.display = 'none';
      const divider = document.createElement('kx-option');
      menu.append(
        ...(canResize ? [this.#commands.make('resize')] : []),
        ...(canResize && canSort ? [divider] : []),
        ...(canSort ? [this.#commands.make('sortAsc'), this.#commands.make('sortDsc')] : []),
      );
      root.append(menu);
      this.#own = menu;
    }
    return this.#own ?? null;
  }

  /** Called before a menu opens, with what the user pointed at. */
  prepare(menu: Element, event: Event): void {
    const { frame, parts } = this.host;
    const { current } = parts.active;
    const active = current?.type === 'header' ? current.index : undefined;
    const column = event.target === this.host.table ? active : frame.columnAt(event.target);
    this.#column = column !== undefined && column >= 0 ? column : active;
    this.#commands.label(menu);
    if (this.#known.has(menu)) return;
    this.#known.add(menu);
    menu.addEventListener('kxAction', (action) => this.#run(action));
  }

  #run(event: Event): void {
    const { target } = event;
    const kind = this.#commands.commandOf(target);
    const column = this.#column;
    const { sorting, layout, selection } = this.host.parts;
    if (kind === 'enableNonContiguousSelection' || kind === 'disableNonContiguousSelection') {
      selection.isNonContiguous = kind === 'enableNonContiguousSelection';
      const next = selection.isNonContiguous ? 'disableNonContiguousSelection' : 'enableNonContiguousSelection';
      if (target instanceof HTMLElement) this.#commands.turnInto(target, next);
    }
    if (column === undefined) return;
    if (kind === 'sortAsc') sorting.sort(column, 'ascending', event);
    else if (kind === 'sortDsc') sorting.sort(column, 'descending', event);
    else if (kind === 'resize') void layout.openWidthForm(column);
  }
}
