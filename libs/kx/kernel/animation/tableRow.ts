interface WrappedRow {
  /** One element in each cell. Their heights are animated instead of the row's. */
  readonly blocks: readonly HTMLElement[];
  unwrap(): void;
}

/** Moves the content of each cell into a block that looks like the cell, and removes the height of the row itself. */
export function wrapCells(row: HTMLTableRowElement): WrappedRow {
  const { offsetHeight } = row;
  const { height } = row.style;
  const cells = [...row.cells].map((cell) => {
    const { padding, textAlign } = getComputedStyle(cell);
    return { cell, padding, textAlign, ownPadding: cell.style.padding };
  });
  const wrapped = cells.map(({ cell, padding, textAlign, ownPadding }) => {
    const inner = document.createElement('div');
    const alignment = { display: 'table-cell', verticalAlign: 'middle', boxSizing: 'border-box' };
    Object.assign(inner.style, alignment, { height: `${offsetHeight}px`, padding, textAlign });
    inner.append(...cell.childNodes);
    const block = document.createElement('div');
    block.append(inner);
    cell.append(block);
    cell.style.padding = '0';
    const unwrap = () => {
      block.replaceWith(...inner.childNodes);
      cell.style.padding = ownPadding;
    };
    return { block, unwrap };
  });
  row.style.height = '0';
  return {
    blocks: wrapped.map(({ block }) => block),
    unwrap() {
      for (const cell of wrapped) cell.unwrap();
      row.style.height = height;
    },
  };
}
