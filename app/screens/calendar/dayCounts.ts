import { observable } from 'kxs/kxobservable';
import { actions, log, state } from 'vkcore';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { toMoment } from '../../shell/formatting/moments.ts';
import { findPendingSeries, listAppointments } from '../../templates/occurrences.ts';
import { followPendingChanges } from '../../templates/pendingChanges.ts';
import { isValues } from '../../templates/record.ts';
import { addDays, daysOf, toDayKey } from './appointmentRows.ts';
import { requestFor, toSearchTime } from './calendarRange.ts';

const startAttribute = 'ActivityStartDate';

/** Months to count around the shown one. `monthsAfter` includes the shown month itself. */
const monthsBefore = 3;
const monthsAfter = 4;
const monthsPerStep = 3;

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

/** Prefix of the keys under which only all-day appointments are counted. */
const allDay = 'all-day ';

/** Maximum length of an all-day appointment, in days. Longer appointments may be marked a day early. */
const longestDays = 60;

/**
 * Days before and after a month whose appointments are read with it. Earlier appointments may last into the month, and
 * the last week in the picker belongs to the next one.
 */
const daysAround = 14;

const midnightOf = (day: Date, later = 0) => Date.UTC(day.getFullYear(), day.getMonth(), day.getDate() + later);

/** Returns a range with the first second of a day in UTC, in which all-day appointments begin. */
function toFirstSecond(day: Date): CountedRange {
  const start = midnightOf(day);
  const range = toRange(day, new Date(start), new Date(start + 1000));
  return { ...range, key: `${allDay}${range.key}` };
}

/** Returns all possible end times of all-day appointments that begin on one of these days. */
function findLastSeconds(days: readonly Date[]): readonly string[] {
  const ends = days.map((day) => midnightOf(day, 1));
  const last = days.at(-1);
  const further = last ? Array.from({ length: longestDays }, (_, index) => midnightOf(last, index + 2)) : [];
  return [...ends, ...further].map((end) => toSearchTime(new Date(end - 1000).toISOString()));
}

/** Finds the days on which appointments start, in the months around the shown one. */
export class DayCounts {
  /** Days with appointments, such as "2026-03-10". Days are never removed. */
  readonly dateDots = observable<ReadonlySet<string>>(new Set());
  /** True if days couldn't be counted. Those without a mark may have appointments that aren't on this phone. */
  readonly isIncomplete = observable(false);
  /** First day of the shown month. */
  currentDate: Date | undefined;
  /** Days between these two have been counted. */
  #firstDate: Date | undefined;
  #lastDate: Date | undefined;
  /**
   * Number of all-day appointments by day. Loaded only west of Greenwich, where they would be counted on the wrong day.
   */
  readonly #allDayCounts = new Map<string, number>();
  /** Keys under which the appointments of a month were read. */
  readonly #readMonths = new Set<string>();

  constructor(
    private readonly visit: ScreenVisit,
    private readonly objectName: string,
  ) {
    // Two requests may use this key at the same time, so this handles every answer, not only the last one.
    visit.follow(
      ({ detail }) => detail[visit.stateId]?.aggregationSummary?.[startAttribute],
      (entry) => this._aggregationSubscription(entry),
    );
  }

  add(days: Iterable<string>): void {
    const currentDays = this.dateDots.peek();
    const newDays = new Set([...currentDays, ...days]);
    if (newDays.size > currentDays.size) this.dateDots.value = newDays;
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
      this.#firstDate = addMonths(before, -monthsPerStep);
      this._fetchAggregation(this.#firstDate, before);
    } else if (monthsBetween(month, this.#lastDate) < monthsAfter) {
      const before = this.#lastDate;
      this.#lastDate = addMonths(before, monthsPerStep);
      this._fetchAggregation(before, this.#lastDate);
    }
  }

  /** Counts all days again that couldn't be counted. */
  retry(): void {
    if (!this.isIncomplete.peek()) return;
    this.isIncomplete.value = false;
    this.#firstDate = undefined;
    this.fetchAggregation();
  }

  /** Marks all days of the appointments in a month that the user is looking at. The counts only include first days. */
  markMonth(month: Date): void {
    const { objectName, visit } = this;
    const key = `${visit.stateId}-${toDayKey(month)}`;
    if (this.#readMonths.has(key)) return;
    this.#readMonths.add(key);
    const [from, to] = [addDays(month, -daysAround), addDays(addMonths(month, 1), daysAround)];
    const show = () => {
      const rows = state.store.getState().list[key]?.data?.rows ?? [];
      this.add(listAppointments([...rows, ...findPendingSeries()]).flatMap((row) => daysOf(row, toDayKey(to))));
    };
    visit.follow(({ list }) => list[key]?.data, show);
    visit.onEnd(followPendingChanges(show));
    visit.onEnd(() => state.store.dispatch(actions.releaseReads([key])));
    void state.store.dispatch(actions.fetch(key, requestFor(objectName, from.toISOString(), to.toISOString(), true)));
  }

  _fetchAggregation(from: Date, to: Date): void {
    const days: Date[] = [];
    for (let day = from; day < to; day = addDays(day, 1)) days.push(day);
    if (days.length > 0) void this.#count(days, to);
  }

  async #count(days: readonly Date[], dayAfter: Date): Promise<void> {
    // West of Greenwich, all-day appointments start on the evening before, and would be marked on that day.
    const western = [...days, dayAfter].filter((day) => day.getTimezoneOffset() > 0);
    if (western.length > 0) {
      await this.#request(western.map(toFirstSecond), { ActivityEndDate: [findLastSeconds(western), '$in'] });
    }
    const ranges = days.map((day) => toRange(day, day, addDays(day, 1)));
    if (!this.visit.isOver) await this.#request(ranges);
  }

  #request(
    ranges: readonly CountedRange[],
    criteria: Parameters<typeof actions.aggregationSummary>[2]['queryCriteria'] = {},
  ): Promise<void> {
    const { objectName, visit } = this;
    const query = {
      queryCriteria: {
        ActivityFunctionCode: ['APPOINTMENT', '$eq'],
        RecordSet: ['RECORDS_RESOURCE', '$eq'],
        // The record of a series has the date of its first appointment, even after that was moved or deleted.
        RecurRecType: ['S', '$ne'],
        ...criteria,
      },
      aggregationType: 'range',
      aggregationAttributes: { aggregationAttribute: startAttribute, ranges },
    } as const;
    return state.store.dispatch(actions.aggregationSummary(visit.stateId, { objectName, limit: 0 }, query));
  }

  _aggregationSubscription(entry?: state.SliceEntry<unknown>): void {
    if (!state.isSettled(entry)) return;
    const { data, error } = entry;
    if (error) {
      log.VKCoreLogger.getLogger().error('Failed to count the days of appointments: ', error);
      this.isIncomplete.value = true;
      return;
    }
    const countAllDay = (day: Date) => this.#allDayCounts.get(toDayKey(day)) ?? 0;
    const days = findBuckets(data, startAttribute).flatMap(([key, count]) => {
      if (!key.startsWith(allDay)) return count > countAllDay(addDays(toMoment(key), 1)) ? [key] : [];
      const day = key.slice(allDay.length);
      this.#allDayCounts.set(day, count);
      return count > 0 ? [day] : [];
    });
    this.add(days);
  }
}
