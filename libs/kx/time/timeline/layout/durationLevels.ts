interface Span {
  readonly start: number;
  readonly end: number;
}

/**
 * Returns the level of each bar, from 1. Bars are at the axis, and behind each other if they overlap. Those of higher
 * levels are thicker, so that they stay visible behind the others. Expects spans sorted by start.
 */
export function getDurationLevels(spans: readonly Span[]): readonly number[] {
  let overlapping: { readonly end: number; readonly level: number }[] = [];
  return spans.map(({ start, end }) => {
    overlapping = overlapping.filter((other) => other.end >= start);
    const takenLevels = new Set(overlapping.map(({ level }) => level));
    let level = 1;
    while (takenLevels.has(level)) level++;
    overlapping.push({ end, level });
    return level;
  });
}
