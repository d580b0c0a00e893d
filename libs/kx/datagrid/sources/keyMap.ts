interface IndexRange {
  readonly offset: number;
  readonly count: number;
}

type Ranges = readonly IndexRange[];

/**
 * Generates keys for rows and columns without keys of their own. The keys stay the same when other rows or columns are
 * inserted or removed.
 */
export class DataGridProviderKeyMap {
  keyMap = new Map<string, string>();
  nextKey = 0;

  /** Headers of the innermost level share the key of their row or column. */
  pairIndexLevel(index: number, level?: number, levelCount = 1): string {
    return level === undefined || level === levelCount - 1 ? String(index) : `${index},${level}`;
  }

  set(index: number, level?: number, levelCount?: number, extent = 1): string {
    const key = String(this.nextKey++);
    for (let at = 0; at < extent; at++) this.keyMap.set(this.pairIndexLevel(index + at, level, levelCount), key);
    return key;
  }

  /** `extent` is the length of the whole header. Its key must be different from those of its neighbors. */
  get(index: number, level?: number, levelCount?: number, extent?: number): string {
    const keyAt = (at: number) => this.keyMap.get(this.pairIndexLevel(at, level, levelCount));
    const key = keyAt(index);
    // After the data was grouped again, there may be two headers in the place of one.
    const isShared = extent !== undefined && (key === keyAt(index - 1) || key === keyAt(index + extent));
    return key === undefined || isShared ? this.set(index, level, levelCount, extent) : key;
  }

  /** Called when all data may be grouped differently. */
  forgetGroups(): void {
    for (const place of this.keyMap.keys()) if (place.includes(',')) this.keyMap.delete(place);
  }

  /** Indexes of inserted ranges are those after the change, indexes of removed ones those before it. */
  handleChange(ranges: Ranges, isRemoved: boolean): void {
    const sorted = ranges.toSorted((one, other) => one.offset - other.offset);
    const move = isRemoved ? findAfterRemoval : findAfterInsertion;
    const keys = new Map<string, string>();
    for (const [place, key] of this.keyMap) {
      const [index = '', ...level] = place.split(',');
      const newIndex = move(Number(index), sorted);
      if (newIndex !== undefined) keys.set([newIndex, ...level].join(','), key);
    }
    this.keyMap = keys;
  }

  /** Returns the index of a key at the innermost level. -1 if there is none. */
  find(key: unknown): number {
    for (const [place, each] of this.keyMap) if (each === key && !place.includes(',')) return Number(place);
    return -1;
  }
}

function findAfterInsertion(index: number, ranges: Ranges): number {
  return ranges.reduce((at, { offset, count }) => (offset <= at ? at + count : at), index);
}

function findAfterRemoval(index: number, ranges: Ranges): number | undefined {
  if (ranges.some(({ offset, count }) => index >= offset && index < offset + count)) return undefined;
  return ranges.reduce((at, { offset, count }) => (offset < index ? at - count : at), index);
}
