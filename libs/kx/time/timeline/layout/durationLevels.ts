interface Span {
  readonly start: number;
  readonly end: number;
}

/**
 * Bars lie at the axis, one behind the other where they overlap. The level of each, from 1: a bar of a higher one is thicker, so that
 * it can be seen behind the others. The spans come in the order in which they start.
 */
export function getDurationLevels(spans: readonly Span[]): readonly number[] {
  let open: { readonly end: number; readonly level: number }[] = [];
  return spans.map(({ start, end }) => {
    open = open.filter((other) => other.end >= start);
    const taken = new Set(open.map(({ level }) => level));
    let level = 1;
    while (taken.has(level)) level++;
    open.push({ end, level });
    return level;
  });
}
