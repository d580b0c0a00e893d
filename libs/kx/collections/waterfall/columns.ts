export interface Columns {
  readonly count: number;
  /** Width of each card, in pixels. */
  readonly cardWidth: number;
}

/**
 * Returns as many columns as there is room for, with a gutter around each card. The cards share the remaining width.
 */
export function fitColumns(width: number, minimumCardWidth: number, gutter: number): Columns {
  const count = Math.max(1, Math.floor((width - gutter) / (minimumCardWidth + gutter)));
  return { count, cardWidth: (width - gutter * (count + 1)) / count };
}

export interface CardPlace {
  readonly column: number;
  /** Distance from the left edge, or from the right edge in right-to-left languages. */
  readonly start: number;
  readonly top: number;
}

/**
 * Puts each card into the shortest column, or into the first of several. Cards that are added later don't move the
 * earlier ones. `held` is a card that must stay in its column. `bottoms` contains the height of the layout up to each card.
 */
export function placeCards(
  heights: readonly number[],
  { count, cardWidth }: Columns,
  gutter: number,
  held?: { readonly index: number; readonly column: number },
): { readonly places: readonly CardPlace[]; readonly bottoms: readonly number[] } {
  const columnEnds = Array.from({ length: count }, () => gutter);
  const bottoms: number[] = [];
  const places = heights.map((height, index) => {
    const isHeld = held?.index === index && held.column < count;
    const column = isHeld ? held.column : columnEnds.indexOf(Math.min(...columnEnds));
    const top = columnEnds[column] ?? gutter;
    columnEnds[column] = top + height + gutter;
    bottoms.push(Math.max(...columnEnds));
    return { column, start: gutter + column * (cardWidth + gutter), top };
  });
  return { places, bottoms };
}

/**
 * Returns the index of the card that begins closest above `y`, the top of the view. Stops at the first card that begins
 * below `y`, although later ones may begin above it.
 */
export function findCardAtTop(count: number, topOf: (index: number) => number, y: number): number | undefined {
  let found: { readonly index: number; readonly top: number } | undefined;
  for (let index = 0; index < count; index++) {
    const top = topOf(index);
    if (top > y) return found?.index ?? index;
    if (!found || top > found.top) found = { index, top };
  }
  return found?.index;
}
