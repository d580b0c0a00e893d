import { equals } from '../../../kernel/keyUtils.ts';
import type { Id } from '../../../plx/component/contract.ts';

const isText = (id: Id) => id !== undefined && id !== null && typeof id !== 'object';

/** The same text for the same series and group. */
export function seriesGroupKey(series: Id, group: Id): string {
  return JSON.stringify([series ?? null, group ?? null]);
}

/** Names one item of a chart: by its id, else by its series and group. Nested groups are named by the list of their ids. */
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

  /** By this, collections of keys know equal items. */
  valueOf(): string {
    return this.toString();
  }
}
