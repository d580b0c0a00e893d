import { observable } from 'kxs/kxobservable';
import { actions, log, state } from 'vkcore';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { toMoment } from '../../shell/formatting/moments.ts';
import { isValues } from '../../templates/record.ts';
import { addDays, toDayKey } from './appointmentRows.ts';
import { toSearchTime } from './calendarRange.ts';

const [start, end] = ['ActivityStartDate', 'ActivityEndDate'] as const;

/** Number of months to count before the shown one, and from it on. */
const monthsBefore = 3;
const monthsAfter = 4;
const monthsAtOnce = 3;

const addMonths = (month: Date, count: number) => new Date(month.getFullYear(), month.getMonth() + count, 1);

const monthsBetween = (from: Date, to: Date) =>
  (to.getFullYear() - from.getFullYear()) * 12 + to.getMonth() - from.getMonth();

/** Reads the days on which appointments start, and their counts, from an answer of the search service. */
function findBuckets(data: unknown, attribute: string): readonly (readonly [day: string, count: number])[] {
  const aggregations = isValues(data) && Array.isArray(data.aggregations) ? data.aggregations : [];
  const [first]: readonly unknown[] = aggregations;
  const counts = isValues(first) ? first[attribute] : undefined;
  const buckets: readonly unknown[] = isValues(counts) && Array.isArray(counts.buckets) ? counts.buckets : [];
  return buckets.flatMap((bucket) =>
    isValues(bucket) && typeof bucket.key === 'string' ? [[bucket.key, Number(bucket.count)] as const] : [],
  );
}

interface CountedRange {
  readonly key: string;
  readonly from: string;
  readonly to: string;
}

const toRange = (day: Date, from: Date, to: Date): CountedRange => ({
  key: toDayKey(day),
  from: toSearchTime(from.toISOString()),
  to: toSearchTime(to.toISOString()),
});

/** All-day appointments are stored as ending in the last second of a day in UTC. No other appointments end in it. */
function toLastSecond(day: Date): CountedRange {
  const midnight = Date.UTC(day.getFullYear(), day.getMonth(), day.getDate() + 1);
  return toRange(day, new Date(midnight - 1000), new Date(midnight));
}

/** Finds the days on which appointments start, in the months around the shown one. */
export class DayCounts {
  /** Days with appointments, such as "2026-03-10". Days are never removed. */
  readonly dateDots = observable<ReadonlySet<string>>(new Set());
  /** First day of the shown month. */
  currentDate: Date | undefined;
  /** Days between these two have been counted. */
  #firstDate: Date | undefined;
  #lastDate: Date | undefined;
  /** Number of all-day appointments by day. Known only west of Greenwich. */
  readonly #wholeDays = new Map<string, number>();

  constructor(
    private readonly visit: ScreenVisit,
    private readonly objectName: string,
  ) {
    // Two requests use this key at the same time, so each answer is followed separately.
    visit.follow(
      ({ detail }) => detail[visit.stateId]?.aggregationSummary?.[start],
      (entry) => this._aggregationSubscription(entry),
    );
    visit.follow(
      ({ detail }) => detail[visit.stateId]?.aggregationSummary?.[end],
      (entry) => {
        const counts = this.#readCounts(end, entry);
        for (const [day, count] of counts) this.#wholeDays.set(day, count);
        this.add(counts.flatMap(([day, count]) => (count > 0 ? [day] : [])));
      },
    );
  }

  add(days: Iterable<string>): void {
    const known = this.dateDots.peek();
    const all = new Set([...known, ...days]);
    if (all.size > known.size) this.dateDots.value = all;
  }

  /** Counts the days around the shown month that haven't been counted. The first call skips the `loaded` days. */
  fetchAggregation(loaded?: { readonly startDate: Date; readonly endDate: Date }): void {
    const month = this.currentDate ?? addMonths(new Date(), 0);
    this.currentDate = month;
    if (!this.#firstDate || !this.#lastDate) {
      const [first, last] = [addMonths(month, -monthsBefore), addMonths(month, monthsAfter)];
      this.#firstDate = first;
      this.#lastDate = last;
      this._fetchAggregation(first, loaded?.startDate ?? last);
      if (loaded) this._fetchAggregation(loaded.endDate, last);
    } else if (monthsBetween(this.#firstDate, month) < monthsBefore) {
      const before = this.#firstDate;
      this.#firstDate = addMonths(before, -monthsAtOnce);
      this._fetchAggregation(this.#firstDate, before);
    } else if (monthsBetween(month, this.#lastDate) < monthsAfter) {
      const before = this.#lastDate;
      this.#lastDate = addMonths(before, monthsAtOnce);
      this._fetchAggregation(before, this.#lastDate);
    }
  }

  _fetchAggregation(from: Date, to: Date): void {
    const days: Date[] = [];
    for (let day = from; day < to; day = addDays(day, 1)) days.push(day);
    if (days.length > 0) void this.#count(days, to);
  }

  async #count(days: readonly Date[], after: Date): Promise<void> {
    // West of Greenwich, all-day appointments start on the evening before, and would be marked on that day.
    const western = [...days, after].filter((day) => day.getTimezoneOffset() > 0);
    if (western.length > 0) await this.#request(end, western.map(toLastSecond));
    const ranges = days.map((day) => toRange(day, day, addDays(day, 1)));
    if (!this.visit.isOver) await this.#request(start, ranges);
  }

  #request(aggregationAttribute: string, ranges: readonly CountedRange[]): Promise<void> {
    const { objectName, visit } = this;
    const counting = {
      queryCriteria: { ActivityFunctionCode: ['APPOINTMENT', '$eq'], RecordSet: ['RECORDS_RESOURCE', '$eq'] },
      aggregationType: 'range',
      aggregationAttributes: { aggregationAttribute, ranges },
    } as const;
    return state.store.dispatch(actions.aggregationSummary(visit.stateId, { objectName, limit: 0 }, counting));
  }

  _aggregationSubscription(entry?: state.SliceEntry<unknown>): void {
    const wholeOn = (day: Date) => this.#wholeDays.get(toDayKey(day)) ?? 0;
    const counts = this.#readCounts(start, entry);
    this.add(counts.flatMap(([day, count]) => (count > wholeOn(addDays(toMoment(day), 1)) ? [day] : [])));
  }

  #readCounts(attribute: string, { data, isLoading, error }: state.SliceEntry<unknown> = {}) {
    if (isLoading) return [];
    if (error) log.VKCoreLogger.getLogger().error('Failed to count the days of appointments: ', error);
    return error ? [] : findBuckets(data, attribute);
  }
}
