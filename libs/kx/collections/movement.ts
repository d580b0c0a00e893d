/** How items lie on the screen. */
export interface ItemLayout {
  readonly count: number;
  /** Of cards that stand in rows. Without it, the items form a list. */
  readonly columns?: number | undefined;
  readonly direction?: 'ltr' | 'rtl';
}

export interface Move {
  /** The position of an item, or the end at which the move leaves the items. */
  readonly to: number | 'before' | 'after';
  /** Items that it passes over, which screen readers would otherwise miss. */
  readonly skipped: number;
}

/** Where an arrow key leads from an item. Undefined for keys that mean nothing in the layout. */
export function moveByKey(key: string, from: number, layout: ItemLayout): Move | undefined {
  const { count, columns, direction = 'ltr' } = layout;
  switch (key) {
    case 'ArrowUp':
      return columns ? moveUp(from, columns) : moveTo(from - 1, count);
    case 'ArrowDown':
      return columns ? moveDown(from, columns, count) : moveTo(from + 1, count);
    case 'ArrowLeft':
    case 'ArrowRight': {
      if (!columns) return undefined;
      const isForwards = (key === 'ArrowRight') === (direction === 'ltr');
      return moveTo(isForwards ? from + 1 : from - 1, count);
    }
    default:
      return undefined;
  }
}

function moveTo(position: number, count: number): Move {
  if (position < 0) return { to: 'before', skipped: 0 };
  return { to: position < count ? position : 'after', skipped: 0 };
}

function moveUp(from: number, columns: number): Move {
  return from < columns ? { to: 'before', skipped: from } : { to: from - columns, skipped: columns - 1 };
}

/** From above a last row that is too short, it leads to the end of that row. */
function moveDown(from: number, columns: number, count: number): Move {
  if (from + columns < count) return { to: from + columns, skipped: columns - 1 };
  const last = count - 1;
  const startOfLastRow = last - (last % columns);
  return from < startOfLastRow ? { to: last, skipped: last - from - 1 } : { to: 'after', skipped: last - from };
}

/** The number of cards in a row, from the upper edges of all cards in their order. */
export function countColumns(tops: readonly number[]): number {
  const end = tops.findIndex((top) => top !== tops[0]);
  return end < 0 ? tops.length : end;
}
