/** Returns [1, 0] for "item[1][0]". */
export function getIndexPath(subId: string): number[] {
  return [...subId.matchAll(/\[(\d+)\]/g)].map(([, index]) => Number(index));
}

/** Returns "[1][0]" for [1, 0]. */
export function getStringFromIndexPath(path: readonly number[]): string {
  return path.map((index) => `[${index}]`).join('');
}

/** Returns "1" for "item[1][0]", and "Q1" for "group[Q1]". */
export function getFirstBracketedString(subId: string): string | undefined {
  return /\[([^\]]*)\]/.exec(subId)?.[1];
}
