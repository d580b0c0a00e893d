export interface Columns {
  readonly count: number;
  /** Of each card, in pixels. */
  readonly cardWidth: number;
}

/** As many columns as have room beside each other, with a gutter around each card. The cards share what is left. */
export function fitColumns(width: number, smallestCard: number, gutter: number): Columns {
  const count = Math.max(1, Math.floor((width - gutter) / (smallestCard + gutter)));
  return { count, cardWidth: (width - gutter * (count + 1)) / count };
}

export interface CardPlace {
  /** From the edge where a line of text begins. */
  readonly start: number;
  readonly top: number;
}

/** Puts one card after the other into the column that is shortest, the first of these. Cards that follow later move none. */
export function placeCards(
  heights: readonly number[],
  { count, cardWidth }: Columns,
  gutter: number,
): { readonly places: readonly CardPlace[]; readonly bottoms: readonly number[] } {
  const ends = Array.from({ length: count }, () => gutter);
  const bottoms: number[] = [];
  const places = heights.map((height) => {
    const top = Math.min(...ends);
    const column = ends.indexOf(top);
    ends[column] = top + height + gutter;
    bottoms.push(Math.max(...ends));
    return { start: gutter + column * (cardWidth + gutter), top };
  });
  return { places, bottoms };
}

/**
 * The place of the card that stands at the top of what is seen, which begins at `y`: that with the greatest top up to there, as far as
 * the cards were placed before one that begins further down.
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
