import { equals } from '../../../kernel/keyUtils.ts';
import type { Id } from '../../../plx/component/contract.ts';

const isText = (id: Id) => id !== undefined && id !== null && typeof id !== 'object';

/** Returns a key that is the same for equal series and groups. */
export function seriesGroupKey(series: Id, group: Id): string {
  return JSON.stringify([series ?? null, group ?? null]);
}

/**
 * Identifies an item of a chart by its ID, or by its series and group if it has none. A nested group is identified by
 * the list of IDs on its path.
 */
export class ChartDataItem {
  constructor(
    readonly id: Id,
    readonly series: Id,
    readonly group: Id,
  ) {}

  equals(other: unknown): boolean {
    if (!(other instanceof ChartDataItem)) return false;
    const hasId = (this.id ?? other.id ?? undefined) !== undefined;
    return hasId ? equals(this.id, other.id) : equals(this.series, other.series) && equals(this.group, other.group);
  }

  toString(): string {
    return isText(this.id) ? String(this.id) : seriesGroupKey(this.series, this.group);
  }

  /** Lets collections of keys recognize equal items. */
  valueOf(): string {
    return this.toString();
  }
}
