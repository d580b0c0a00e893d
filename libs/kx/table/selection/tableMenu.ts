/*
 * Offers sorting, column resizing and, on touch devices in the `legacy` layout, a switch between
 * two styles of selection through a context menu. The menu element is built on first demand from
 * the groups of commands that the columns and the theme allow, and the same element is returned
 * afterwards. `prepare` stores the column for which a menu opens, labels and disables the entries
 * accordingly and connects them to `#run`. Since `#run` reads the stored column, `prepare` has to
 * be called first.
 */
import '../../controls/menu/menu.ts';
import { isTouchSupported } from '../../kernel/dom/domUtils.ts';
import { setCommandState } from '../../widget/contextMenu/commands.ts';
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

/**
 * Sorts and resizes the column on which the menu was opened. The application can provide its own menu with the same
 * commands.
 */
export class TableMenu implements TablePart {
  #ownMenu: HTMLElementTagNameMap['kx-menu'] | undefined;
  readonly #commands: MenuCommands<Kind>;
  #column: number | undefined;
  /**
   * Never aborts. It gives `prepare` a usable signal until `attach` supplies the one that ends
   * with the table.
   */
  #ended = new AbortController().signal;

  constructor(private readonly host: TableHost) {
    const labelOf = (kind: Kind) => host.translate(texts[kind]);
    const groups = { sort: ['sortAsc', 'sortDsc'] } as const;
    this.#commands = new MenuCommands('kx-table-', { isCommand: isKind, labelOf, groups });
  }

  attach(ended: AbortSignal): void {
    this.#ended = ended;
    ended.addEventListener('abort', () => this.#ownMenu?.remove());
  }

  /** The table's own menu, if it has any commands. */
  get ownMenu(): Element | null {
    const { root, id } = this.host;
    const groups = this.#groups.filter((kinds) => kinds.length > 0);
    if (!this.#ownMenu && groups.length > 0) {
      const menu = document.createElement('kx-menu');
      menu.id = `${id}_contextmenu`;
      menu.dataset.kxBindingProvider = 'none';
      menu.style.display = 'none';
      for (const kinds of groups) {
        // The first group finds the menu empty, so a divider appears only between groups: resize,
        // divider, ascending, descending.
        if (menu.firstElementChild) menu.append(document.createElement('kx-option'));
        menu.append(...kinds.map((kind) => this.#commands.createEntry(kind)));
      }
      root.append(menu);
      this.#ownMenu = menu;
    }
    return this.#ownMenu ?? null;
  }

  /** Groups of commands, with dividers between them. */
  get #groups(): readonly (readonly Kind[])[] {
    const { columns, theme, read } = this.host;
    const canSort = columns.all.some(({ sortable }) => sortable === 'enabled');
    const resizeCommands: readonly Kind[] = columns.all.some(({ resizable }) => resizable === 'enabled')
      ? ['resize']
      : [];
    const dragsRanges = theme.layout === 'legacy' && isTouchSupported() && read('selectionMode')?.row === 'multiple';
    const selectionCommands: readonly Kind[] = dragsRanges ? ['enableNonContiguousSelection'] : [];
    // With a sort group, all commands share one group without dividers, and `sort` stands for both
    // directions. Otherwise the directions are listed directly, and the selection command isn't
    // offered.
    if (theme.hasSortGroup) return [[...(canSort ? (['sort'] as const) : []), ...selectionCommands, ...resizeCommands]];
    return [resizeCommands, canSort ? ['sortAsc', 'sortDsc'] : []];
  }

  /** Call this before a menu opens, with the event that opens it. */
  prepare(menu: Element, event: Event): void {
    const { frame, parts } = this.host;
    const { current } = parts.active;
    const active = current?.type === 'header' ? current.index : undefined;
    // An event on the table element itself says nothing about the column, so the active header
    // decides. The active header is also the fallback if the target belongs to no column.
    const column = event.target === this.host.table ? active : frame.columnAt(event.target);
    this.#column = column !== undefined && column >= 0 ? column : active;
    for (const [entry, kind] of this.#commands.label(menu)) setCommandState(entry, false, !this.#canRun(kind));
    this.#commands.handleCommands(menu, (kind, choice, entry) => this.#run(kind, choice, entry), this.#ended);
  }

  #canRun(kind: Kind): boolean {
    const { sortable, resizable } = this.host.columns.at(this.#column ?? -1) ?? {};
    if (kind === 'resize') return resizable === 'enabled';
    // The selection commands concern the whole table, so they can run on any column.
    return !kind.startsWith('sort') || sortable === 'enabled';
  }

  #run(kind: Kind, event: Event, entry: HTMLElement): void {
    const column = this.#column;
    const { sorting, layout, selection } = this.host.parts;
    if (kind === 'enableNonContiguousSelection' || kind === 'disableNonContiguousSelection') {
      selection.isNonContiguous = kind === 'enableNonContiguousSelection';
      const next = selection.isNonContiguous ? 'disableNonContiguousSelection' : 'enableNonContiguousSelection';
      // The entry turns into its opposite, so choosing it again switches back.
      this.#commands.setCommand(entry, next);
    }
    // Sorting and resizing need a column, whereas the selection commands above work without one.
    if (column === undefined) return;
    if (kind === 'sortAsc') sorting.sort(column, 'ascending', event);
    else if (kind === 'sortDsc') sorting.sort(column, 'descending', event);
    else if (kind === 'resize') void layout.openWidthForm(column);
  }
}
