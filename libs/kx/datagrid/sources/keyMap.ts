/** Gives rows and columns without keys of their own some that stay with them when others come and go. */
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

  get(index: number, level?: number, levelCount?: number, extent?: number): string {
    return this.keyMap.get(this.pairIndexLevel(index, level, levelCount)) ?? this.set(index, level, levelCount, extent);
  }

  /** Inserted indexes are those after the change, removed ones those before it. */
  handleChange(ranges: readonly { readonly offset: number; readonly count: number }[], isRemoved: boolean): void {
    const changed = ranges
      .flatMap(({ offset, count }) => Array.from({ length: count }, (_each, at) => offset + at))
      .sort((first, second) => first - second);
    const keys = new Map<string, string>();
    for (const [place, key] of this.keyMap) {
      const [index = '', ...level] = place.split(',');
      const before = Number(index);
      if (isRemoved && changed.includes(before)) continue;
      let after = before;
      for (const each of changed) {
        if (isRemoved ? each < before : each <= after) after += isRemoved ? -1 : 1;
      }
      keys.set([after, ...level].join(','), key);
    }
    this.keyMap = keys;
  }
}
