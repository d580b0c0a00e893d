/** Layout of items on the screen. */
export interface ItemLayout {
  readonly count: number;
  /** Number of cards in a row. Undefined for lists. */
  readonly columns?: number | undefined;
  readonly direction?: 'ltr' | 'rtl';
}

export interface Move {
  /** Index of the target item, or the end at which the move leaves the items. */
  readonly to: number | 'before' | 'after';
  /** Number of skipped items. It's announced to screen reader users, who would otherwise miss them. */
  readonly skipped: number;
}

/** Returns the target of an arrow key. Undefined for keys that have no effect in this layout. */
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

/** Moves to the last card if the last row is too short. */
function moveDown(from: number, columns: number, count: number): Move {
  if (from + columns < count) return { to: from + columns, skipped: columns - 1 };
  const last = count - 1;
  const startOfLastRow = last - (last % columns);
  return from < startOfLastRow ? { to: last, skipped: last - from - 1 } : { to: 'after', skipped: last - from };
}

/** Returns the number of cards in a row, based on the top edges of all cards in order. */
export function countColumns(tops: readonly number[]): number {
  const end = tops.findIndex((top) => top !== tops[0]);
  return end < 0 ? tops.length : end;
}
