import '../../controls/menu/menu.ts';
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

/** The kind that a command names behind its last dash: "kx-table-sortAsc". */
function kindOf(element: Element): Kind | undefined {
  const kind = element.getAttribute('data-kx-command')?.split('-').at(-1) ?? '';
  return isKind(kind) ? kind : undefined;
}

/** Sorts and sizes the column that the menu was opened on. The page may bring its own menu with the same commands. */
export class TableMenu implements TablePart {
  #own: HTMLElementTagNameMap['kx-menu'] | undefined;
  readonly #known = new WeakSet<Element>();
  #column: number | undefined;

  constructor(private readonly host: TableHost) {}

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
        ...(canResize ? [this.#makeItem('resize')] : []),
        ...(canResize && canSort ? [divider] : []),
        ...(canSort ? [this.#makeItem('sortAsc'), this.#makeItem('sortDsc')] : []),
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
    if (menu !== this.#own) this.#fill(menu);
    this.#label(menu);
    if (this.#known.has(menu)) return;
    this.#known.add(menu);
    menu.addEventListener('kxAction', (action) => this.#run(action));
  }

  #run(event: Event): void {
    const { target } = event;
    const kind = target instanceof Element ? kindOf(target) : undefined;
    const column = this.#column;
    const { sorting, layout, selection } = this.host.parts;
    if (kind === 'enableNonContiguousSelection' || kind === 'disableNonContiguousSelection') {
      selection.isNonContiguous = kind === 'enableNonContiguousSelection';
      const next = selection.isNonContiguous ? 'disableNonContiguousSelection' : 'enableNonContiguousSelection';
      if (target instanceof Element) this.#turnInto(target, next);
    }
    if (column === undefined) return;
    if (kind === 'sortAsc') sorting.sort(column, 'ascending', event);
    else if (kind === 'sortDsc') sorting.sort(column, 'descending', event);
    else if (kind === 'resize') void layout.openWidthForm(column);
  }

  #turnInto(entry: Element, kind: Kind): void {
    entry.setAttribute('data-kx-command', `kx-table-${kind}`);
    const text = [...entry.childNodes].find((node) => node instanceof Text);
    if (text) text.textContent = this.host.translate(texts[kind]);
  }

  /** Entries of the page that only name a command get the table's text for it. */
  #fill(menu: Element): void {
    for (const entry of menu.querySelectorAll('kx-option[data-kx-command]')) {
      const kind = kindOf(entry);
      if (kind && entry.textContent.trim() === '') entry.append(this.host.translate(texts[kind]));
    }
  }

  /** Also after the language changed. */
  #label(menu: Element): void {
    if (menu !== this.#own) return;
    for (const entry of menu.querySelectorAll('[data-kx-command]')) {
      const kind = kindOf(entry);
      const text = [...entry.childNodes].find((node) => node instanceof Text);
      if (kind && text) text.textContent = this.host.translate(texts[kind]);
    }
  }

  #makeItem(kind: Kind): HTMLElement {
    const item = document.createElement('kx-option');
    item.setAttribute('data-kx-command', `kx-table-${kind}`);
    item.append(this.host.translate(texts[kind]));
    return item;
  }
}
