/**
 * Where a run of filled cells ends or, from its end, the next one begins. Undefined when there is no such place among the cells that
 * are known, for which `isFilled` returns something.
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
