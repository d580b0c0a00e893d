import { observable } from 'kxs/kxobservable';
import { actions, log, state } from 'vkcore';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { isValues } from '../../templates/record.ts';
import { addDays, toDayKey } from './appointmentRows.ts';
import { toSearchTime } from './calendarRange.ts';

const attribute = 'ActivityStartDate';

/** Months that are counted before the shown one, and from it on. */
const monthsBefore = 3;
const monthsAfter = 4;
const monthsAtOnce = 3;

const addMonths = (month: Date, count: number) => new Date(month.getFullYear(), month.getMonth() + count, 1);

const monthsBetween = (from: Date, to: Date) =>
  (to.getFullYear() - from.getFullYear()) * 12 + to.getMonth() - from.getMonth();

/** The days on which appointments start, as the search service tells of the months around the one that is looked at. */
function findBuckets(data: unknown): readonly unknown[] {
  const aggregations = isValues(data) && Array.isArray(data.aggregations) ? data.aggregations : [];
  const [first]: readonly unknown[] = aggregations;
  const counts = isValues(first) ? first[attribute] : undefined;
  return isValues(counts) && Array.isArray(counts.buckets) ? counts.buckets : [];
}

/** Knows on which days appointments start. */
export class DayCounts {
  /** "2026-03-10". A day never leaves. */
  readonly dateDots = observable<ReadonlySet<string>>(new Set());
  /** The first day of the month that is looked at. */
  currentDate: Date | undefined;
  /** Between these, days are counted. */
  #firstDate: Date | undefined;
  #lastDate: Date | undefined;

  constructor(
    private readonly visit: ScreenVisit,
    private readonly objectName: string,
  ) {
    // Two requests run under this key at once, and each answer is a new one.
    visit.follow(
      ({ detail }) => detail[visit.stateId]?.aggregationSummary?.[attribute],
      (entry) => this._aggregationSubscription(entry),
    );
  }

  add(days: Iterable<string>): void {
    const known = this.dateDots.peek();
    const all = new Set([...known, ...days]);
    if (all.size > known.size) this.dateDots.value = all;
  }

  /** Counts what is missing around the month. At first that is all but the days that are `loaded`. */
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
    const ranges = [];
    for (let day = from; day < to; day = addDays(day, 1)) {
      const [start, end] = [day, addDays(day, 1)].map((each) => toSearchTime(each.toISOString()));
      ranges.push({ key: toDayKey(day), from: start, to: end });
    }
    if (ranges.length === 0) return;
    const counting = {
      queryCriteria: { ActivityFunctionCode: ['APPOINTMENT', '$eq'], RecordSet: ['RECORDS_RESOURCE', '$eq'] },
      aggregationType: 'range',
      aggregationAttributes: { aggregationAttribute: attribute, ranges },
    } as const;
    const { objectName } = this;
    void state.store.dispatch(actions.aggregationSummary(this.visit.stateId, { objectName, limit: 0 }, counting));
  }

  _aggregationSubscription({ data, isLoading, error }: state.SliceEntry<unknown> = {}): void {
    if (isLoading) return;
    if (error) {
      log.VKCoreLogger.getLogger().error('The days of appointments were not counted: ', error);
      return;
    }
    const buckets = findBuckets(data).filter(isValues);
    this.add(buckets.flatMap(({ key, count }) => (typeof key === 'string' && Number(count) > 0 ? [key] : [])));
  }
}
