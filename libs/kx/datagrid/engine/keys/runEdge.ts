/**
 * Returns the index where the current run of filled cells ends or, if it ends at `from`, where the next run begins.
 * Undefined if there is none among the known cells. `isFilled` returns undefined for unknown ones.
 */
export function findRunEdge(
  from: number,
  step: 1 | -1,
  isFilled: (index: number) => boolean | undefined,
): number | undefined {
  for (let at = from + step; isFilled(at) !== undefined; at += step) {
    if (isFilled(at) && (isFilled(at - 1) === false || isFilled(at + 1) === false)) return at;
  }
  return undefined;
}
