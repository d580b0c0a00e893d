/** Properties that determine how an element and its content overlap other elements. */
export interface Stacked {
  readonly position: string;
  readonly opacity: number;
  /** 0 if the element has none. */
  readonly zIndex: number;
  /** Index among the children of its parent. */
  readonly index: number;
}

export type Order = -1 | 0 | 1;

const positioned: ReadonlySet<string> = new Set(['absolute', 'relative', 'fixed']);

function levelOf({ position, opacity, zIndex }: Stacked): number | undefined {
  if (positioned.has(position) && zIndex > 0) return zIndex;
  return opacity < 1 ? 1 : undefined;
}

/** The first difference determines the order. Missing values are less than all others. */
function compareLists(first: readonly number[], second: readonly number[]): Order {
  for (let at = 0; at < Math.max(first.length, second.length); at++) {
    const difference = (first[at] ?? -1) - (second[at] ?? -1);
    if (difference !== 0) return difference < 0 ? -1 : 1;
  }
  return 0;
}

function stackingLevelsOf(chain: readonly Stacked[]): readonly number[] {
  return chain.flatMap((element) => {
    const level = levelOf(element);
    return level === undefined ? [] : [level, element.index];
  });
}

/**
 * Returns -1 if the first element is below the second one, and 1 if it's above it. Each list contains the element and
 * its ancestors, starting with the root of the document.
 */
export function compareStacking(first: readonly Stacked[], second: readonly Stacked[]): Order {
  const indexes = (chain: readonly Stacked[]) => chain.map(({ index }) => index);
  return (
    compareLists(stackingLevelsOf(first), stackingLevelsOf(second)) || compareLists(indexes(first), indexes(second))
  );
}
