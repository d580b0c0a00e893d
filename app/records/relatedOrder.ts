import type { actions, model } from 'vkcore';
import { getDefaultSortAttributeForRelated, getTypeDefinition } from '../layout/viewConstructor.ts';
import { openStatuses } from '../templates/assumptions.ts';
import { isOver } from '../templates/values/activityTimes.ts';
import type { Sort } from './list/listSort.ts';

// The order of records that belong to another one, such as the tasks of a customer.

/** Whether records of this type are open or coming until they're closed or over. */
export const canBeCurrent = (objectName: string): boolean =>
  ['opportunities', 'leads', 'tasks', 'appointments'].includes(objectName);

/** Status codes of records that need no more work. */
const closedStatuses: readonly unknown[] = [
  'COMPLETE',
  'CANCELED',
  'WON',
  'LOST',
  'NO_SALE',
  'CONVERTED',
  'RETIRED',
  'REJECTED',
];

/**
 * Returns the order for types that are sorted by a date. It begins with the latest, or a page of old records would hide
 * the current ones. Undefined for types with another default order.
 */
export async function findLatestFirst(objectName: string): Promise<Sort | undefined> {
  const [type, order] = await Promise.all([
    getTypeDefinition(objectName),
    getDefaultSortAttributeForRelated(objectName),
  ]);
  const attribute = order && type.getAttribute(order.name);
  return attribute && ['date', 'datetime'].includes(attribute.type)
    ? { attribute: order.name, direction: 'descending' }
    : undefined;
}

/**
 * Returns the options of a request for current records only, the earliest first. If there are many records, the first
 * page in the usual order may lack these. `order` is that of `findLatestFirst`.
 */
export const toCurrentSearch = ({ objectName, query, elastic }: actions.RouteDef, order: Sort | undefined) => ({
  query: {
    ...query,
    dynamicParams: [
      { id: 'StatusCode', operator: 'in', value: openStatuses.join(',') } as const,
      ...(objectName === 'appointments'
        ? [{ id: 'ActivityEndDate', operator: 'gte', value: new Date().toISOString() } as const]
        : []),
    ],
  },
  elastic: { ...elastic, ...(order && { sort: [{ ...order, direction: 'ascending' } as const] }) },
});

/** Moves current records to the front: appointments that aren't over, and open tasks, deals and leads. */
export class CurrentFirst {
  /**
   * Results by key. A task that the user completes on the page stays in its place, or the next tap could hit the task
   * that has moved up.
   */
  readonly #isCurrent = new Map<string, boolean>();

  constructor(
    private readonly objectName: string,
    private readonly order?: Sort,
  ) {}

  /** `rows` must be in the given order. Of the current ones, those with the earliest date come first. */
  arrange(rows: readonly model.Row[]): readonly model.Row[] {
    const current = rows.filter((row) => this.#checkCurrent(row));
    const others = rows.filter((row) => !current.includes(row));
    const { attribute = '' } = this.order ?? {};
    // Records without a date come last.
    const dateOf = (row: model.Row) => String(row.get(attribute) ?? '~');
    const sorted = this.order
      ? current.toSorted((one, other) => Number(dateOf(one) > dateOf(other)) - Number(dateOf(one) < dateOf(other)))
      : current;
    return [...sorted, ...others];
  }

  #checkCurrent(row: model.Row): boolean {
    const key = row.getUniqueKey();
    const isKnown = this.#isCurrent.get(key);
    if (isKnown !== undefined) return isKnown;
    const isCurrent =
      !closedStatuses.includes(row.get('StatusCode')) &&
      (this.objectName !== 'appointments' || !isOver(row.currentValues));
    this.#isCurrent.set(key, isCurrent);
    return isCurrent;
  }
}
