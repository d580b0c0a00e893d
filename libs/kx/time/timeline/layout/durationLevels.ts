interface Span {
  readonly start: number;
  readonly end: number;
}

/**
 * Returns the level of each bar, from 1. Bars are at the axis, and behind each other if they overlap. Those of higher
 * levels are thicker, so that they stay visible behind the others. Expects spans sorted by start.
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
