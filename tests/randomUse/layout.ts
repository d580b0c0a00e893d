declare global {
  interface Window {
    /** Describes parts of tables, grids and waterfalls that aren't where they belong, and popups that left their field. */
    findMisplacedParts(): readonly string[];
  }
}

/**
 * Runs before the page's own scripts. Adds `findMisplacedParts`. Everything must be inside this function, since it is
 * passed to the page.
 */
export function watchLayout(): void {
  /** In pixels. Browsers round the positions of cells. */
  const tolerance = 1.5;
  const isSamePlace = (one: DOMRect, other: DOMRect, ...edges: readonly ('left' | 'right' | 'top' | 'bottom')[]) =>
    edges.every((edge) => Math.abs(one[edge] - other[edge]) <= tolerance);
  const textOf = ({ textContent }: Element) => textContent?.trim().replace(/\s+/g, ' ').slice(0, 30);
  const boxOf = (element: Element) => element.getBoundingClientRect();
  const findAll = <Each extends HTMLElement = HTMLElement>(selector: string, root: ParentNode = document) =>
    [...root.querySelectorAll<Each>(selector)].filter((each) => each.checkVisibility());

  /** Each cell must be below the header of its column, also in frozen columns and in the row for new data. */
  const checkTable = (table: HTMLElement): readonly string[] => {
    const headers = findAll('.kx-table-header-row > th', table);
    const rows = findAll<HTMLTableRowElement>(
      '.kx-table-body-row, .kx-table-add-row-placeholder, .kx-table-footer > tr',
      table,
    );
    return rows
      .filter(({ cells }) => cells.length === headers.length)
      .flatMap(({ cells }) => [...cells])
      .filter((cell) => cell.colSpan === 1 && cell.checkVisibility())
      .filter((cell) => {
        const header = headers[cell.cellIndex];
        return header && !isSamePlace(boxOf(cell), boxOf(header), 'left', 'right');
      })
      .map((cell) => `The cell "${textOf(cell)}" isn't below its header`);
  };

  /** Each cell must be in line with the headers of its column and row. */
  const checkGrid = (grid: HTMLElement): readonly string[] => {
    const contextOf = (node: Node): unknown =>
      'getContextByNode' in grid && typeof grid.getContextByNode === 'function' ? grid.getContextByNode(node) : null;
    const read = (value: unknown, name: string): unknown => Reflect.get(Object(value), name);
    const headers = findAll('.kx-datagrid-column-header-cell, .kx-datagrid-row-header-cell', grid)
      .map((element) => ({ element, context: contextOf(element) }))
      .filter(({ context }) => read(context, 'extent') === 1);
    return findAll('.kx-datagrid-cell', grid).flatMap((cell) => {
      const context = contextOf(cell);
      const extents = read(context, 'extents');
      return (['row', 'column'] as const)
        .filter((axis) => (read(extents, axis) ?? 1) === 1)
        .filter((axis) => {
          const index = read(read(context, 'indexes'), axis);
          const header = headers.find(
            (each) => read(each.context, 'axis') === axis && read(each.context, 'index') === index,
          );
          const edges = axis === 'row' ? (['top', 'bottom'] as const) : (['left', 'right'] as const);
          return header && !isSamePlace(boxOf(cell), boxOf(header.element), ...edges);
        })
        .map((axis) => `The cell "${textOf(cell)}" isn't in line with the header of its ${axis}`);
    });
  };

  const checkCards = (waterfall: HTMLElement): readonly string[] => {
    const cards = findAll('.kx-waterfalllayout-item', waterfall).map((element) => ({ element, box: boxOf(element) }));
    const overlap = (one: DOMRect, other: DOMRect) =>
      one.left < other.right - tolerance &&
      other.left < one.right - tolerance &&
      one.top < other.bottom - tolerance &&
      other.top < one.bottom - tolerance;
    return cards.flatMap(({ element, box }, at) =>
      cards
        .slice(at + 1)
        .filter((other) => overlap(box, other.box))
        .map((other) => `The card "${textOf(element)}" overlaps "${textOf(other.element)}"`),
    );
  };

  /** The list of a select must stay beside its field, unless it fills the screen. */
  const checkList = (input: HTMLElement): readonly string[] => {
    const rows = document.getElementById(input.getAttribute('aria-controls') ?? '');
    const list = rows?.closest('.kx-listbox-drop') ?? rows;
    if (!list?.checkVisibility() || list.classList.contains('kx-listbox-fullscreen')) return [];
    const [listBox, fieldBox] = [list, input.closest('.kx-text-field-container') ?? input].map(boxOf);
    const distance = listBox && fieldBox ? Math.max(listBox.top - fieldBox.bottom, fieldBox.top - listBox.bottom) : 0;
    return distance < 16 ? [] : [`The list of "${input.ariaLabel ?? input.id}" is ${distance} px away from its field`];
  };

  window.findMisplacedParts = () => {
    const all = [
      ...findAll('#stage kx-table').flatMap(checkTable),
      ...findAll('#stage kx-data-grid').flatMap(checkGrid),
      ...findAll('#stage kx-waterfall-layout').flatMap(checkCards),
      ...findAll('#stage [role="combobox"][aria-expanded="true"]').flatMap(checkList),
    ];
    return all.slice(0, 3);
  };
}
