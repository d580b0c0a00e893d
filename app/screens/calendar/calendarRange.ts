import { observable } from 'kxs/kxobservable';
import { actions, log, type model, services, state, util } from 'vkcore';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { toMoment } from '../../shell/formatting/moments.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { verdictOf } from '../../shell/verdictOf.ts';
import {
  APPT_AFTER_FETCH_PERIOD as daysAfter,
  APPT_BEFORE_FETCH_PERIOD as daysBefore,
} from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import { addDays, toDayKey } from './appointmentRows.ts';

/**
 * Maximum number of appointments in an answer. Ranges aren't paged: if there are more appointments, the range ends
 * earlier.
 */
const limit = 499;

/** Without these fields, the search service can't find the user's appointments, or sort them. */
const neededFields = ['ActivityStartDate', 'ActivityFunctionCode', 'RecordSet', 'RecurRecType', 'SortDate'];

/** The search service can't read "Z" as a time zone. */
export const toSearchTime = (text: string): string => text.replace(/Z$/, '+0000');

/** Returns whether the search service has all fields that the calendar needs. */
export async function _checkForElastic(objectName: string): Promise<boolean> {
  try {
    const handler = services.ElasticEntityHandler.getInstance();
    const entity = await handler.getElasticEntity(objectName);
    const fields = entity?.resource && (await handler.getElasticMappedFieldsForResource(entity.resource));
    if (!fields) return false;
    return neededFields.every((field) => fields.has(field));
  } catch {
    return false;
  }
}

export function requestFor(
  objectName: string,
  from: string,
  to: string,
  useElastic: boolean,
  direction: 'ascending' | 'descending' = 'ascending',
): actions.RouteDef {
  const request = { objectName, limit, offset: 0, useElastic };
  if (!useElastic) {
    // Not every company's query supports `StartDtRFAttr` and `EndDtRFAttr`.
    const dynamicParams = [{ id: 'ActivityStartDate', operator: 'between', value: `${from}::${to}` }];
    return {
      ...request,
      query: { name: ['default'], params: { StartDtRFAttr: from, EndDtRFAttr: to }, dynamicParams },
    };
  }
  const dynamicParams = [
    { id: 'ActivityStartDate', operator: 'between', value: `${toSearchTime(from)}::${toSearchTime(to)}` },
    { id: 'ActivityFunctionCode', operator: 'equals', value: 'APPOINTMENT' },
    { id: 'RecordSet', operator: 'equals', value: 'RECORDS_RESOURCE' },
  ];
  const sort = [{ attribute: 'SortDate', direction }];
  return { ...request, query: { name: ['bot'], dynamicParams }, elastic: { sort } };
}

/**
 * Reads the days around today from the server, as the calendar will request them, so that they're up to date offline.
 */
export async function refreshStoredDays(objectName: string): Promise<void> {
  const [from = '', to = ''] = [-daysBefore, daysAfter].map((days) => addDays(new Date(), days).toISOString());
  const request = { ...requestFor(objectName, from, to, await _checkForElastic(objectName)), directRemote: true };
  const key = `stored-${objectName}`;
  const end = state.follow(
    ({ list }) => state.isSettled(list[key]),
    (isSettled) => {
      if (!isSettled) return;
      end();
      state.store.dispatch(actions.releaseReads([key]));
    },
  );
  await state.store.dispatch(actions.fetch(key, request));
}

/** Returns whether the answer comes from the server, now or from an earlier request for the same days. */
const isFromServer = (answer: model.CollectionOfRows | undefined): boolean =>
  util.Utility.isInDemoMode() ||
  (answer !== undefined && (answer.isCachedAnswer || answer.source !== util.Constants.DATA_FETCH_SOURCE_LOCAL));

type Direction = 'next' | 'previous';

/**
 * Returns the day at which an answer was cut off because it reached the limit. Only works with the search service,
 * whose answers are sorted by day. If the user loads earlier days, the latest of them comes first.
 */
function findCutOffDay(answer: model.CollectionOfRows | undefined, direction: Direction | null): Date | undefined {
  if (!answer?.hasMore) return undefined;
  const days = answer.rows.flatMap((row) => {
    const start = row.get('ActivityStartDate');
    return typeof start === 'string' ? addDays(toMoment(start), 0).getTime() : [];
  });
  if (days.length === 0) return undefined;
  return new Date(direction === 'previous' ? Math.min(...days) : Math.max(...days));
}

/** The first day, and the day after the last one. */
type DayRange = readonly [from: Date, to: Date];

const modes = { next: 'append', previous: 'prepend' } as const;

const gestures = { next: Constants.CALENDAR_FETCH_NEXT_APPTS, previous: Constants.CALENDAR_FETCH_PREV_APPTS } as const;

/** The loaded days. They start around one day, and grow at both ends. */
export class CalendarRange {
  /** "failed" refers to the range around the first day. If loading more days fails, the status doesn't change. */
  readonly status = observable<'loading' | 'loaded' | 'failed'>('loading');
  /** Direction in which more days are being loaded, or couldn't be loaded. Null for the first range. */
  readonly actionType = observable<Direction | null>(null);
  readonly hasPageFailed = observable(false);
  startDate = new Date();
  endDate = new Date();
  /** Days for which only the device has answered. Some of their appointments may be missing. */
  readonly #incompleteRanges = observable<readonly DayRange[]>([]);

  #isFetching = false;
  /** True when the server or the device has answered for the range around the first day. */
  #hasAnswer = false;
  /** The loaded days before a refresh. */
  #rangeBeforeRefresh: DayRange | undefined;
  /** Set if a refresh was requested while loading: the day around which to refresh afterwards. */
  #nextAnchor: Date | undefined;

  constructor(
    private readonly visit: ScreenVisit,
    private readonly objectName: string,
    private readonly useElastic: boolean,
    private readonly onRows: (rows: readonly model.Row[]) => void,
  ) {
    visit.follow(
      ({ list }) => list[visit.stateId],
      () => this._listSubscription(),
    );
  }

  /** Returns whether appointments of this day may be missing. */
  mayBeIncomplete(day: string): boolean {
    return this.#incompleteRanges.value.some(([from, to]) => toDayKey(from) <= day && day < toDayKey(to));
  }

  /** Discards the loaded range, and loads the days around `anchor`. */
  _fetchObjects(anchor: Date): void {
    this.#nextAnchor = undefined;
    this.#loadAround(anchor);
    this.#incompleteRanges.value = [[this.startDate, this.endDate]];
  }

  #loadAround(anchor: Date): void {
    this.startDate = addDays(anchor, -daysBefore);
    this.endDate = addDays(anchor, daysAfter);
    this.actionType.value = null;
    this.status.value = 'loading';
    this.#hasAnswer = false;
    this.#rangeBeforeRefresh = undefined;
    this.#fetch(this.startDate, this.endDate);
  }

  /** Fetches the days around `anchor` again. If there is no answer, the days that were loaded before stay. */
  refresh(anchor: Date): void {
    if (this.status.peek() !== 'loaded') {
      this.#nextAnchor = anchor;
      return;
    }
    const { startDate, endDate } = this;
    this.#loadAround(anchor);
    this.#rangeBeforeRefresh = [startDate, endDate];
  }

  /** False while loading, and after a failure, so that scrolling doesn't repeat the failed request. */
  get canLoadMore(): boolean {
    return !this.#isFetching && !this.hasPageFailed.peek() && this.status.peek() === 'loaded';
  }

  readonly fetchPreviousAppts = (): void => {
    const { startDate } = this;
    this.#grow('previous', addDays(startDate, -daysBefore), startDate);
  };

  readonly fetchNextAppts = (): void => {
    const { endDate } = this;
    this.#grow('next', endDate, addDays(endDate, daysAfter));
  };

  #grow(direction: Direction, from: Date, to: Date): void {
    if (this.#isFetching) return;
    this.actionType.value = direction;
    logGesture(gestures[direction], this.objectName);
    this.#fetch(from, to);
  }

  #fetch(from: Date, to: Date): void {
    this.#isFetching = true;
    this.hasPageFailed.value = false;
    const [start, end] = [from.toISOString(), to.toISOString()];
    const direction = this.actionType.peek();
    const order = direction === 'previous' ? 'descending' : 'ascending';
    const request = requestFor(this.objectName, start, end, this.useElastic, order);
    const mode = direction && modes[direction];
    void state.store.dispatch(actions.fetchCalendarInRange(this.visit.stateId, request, start, end, 'day', mode));
  }

  _listSubscription(): void {
    const entry = state.store.getState().list[this.visit.stateId];
    if (!state.isAnswered(entry)) return;
    const { data, stage, error } = entry;
    const isFinal = state.isSettled(entry);
    if (stage === 'failed') log.VKCoreLogger.getLogger().error('Failed to load appointments: ', error);
    // If the phone could search its data but found nothing, the days stay visible. Each says that appointments may be
    // missing.
    const hasResult = data && (data.querySuccessful || verdictOf(entry) !== 'unknown');
    if (hasResult && stage !== 'failed' && (isFinal || data.rows.length > 0)) this.#hasAnswer = true;
    if (isFinal && this.#isFetching) {
      this.#settle(
        stage === 'failed',
        isFromServer(data),
        this.useElastic ? findCutOffDay(data, this.actionType.peek()) : undefined,
      );
    }
    // Adds appointments that were just sent. Otherwise they would disappear from the list if the device's answer is
    // older.
    if (data && this.#hasAnswer) this.onRows([...data.createdSince, ...data.rows]);
    const anchor = this.#nextAnchor;
    if (!anchor || this.status.peek() !== 'loaded') return;
    this.#nextAnchor = undefined;
    this.refresh(anchor);
  }

  /**
   * If an answer was cut off, the loaded days end at `cutOffDay`. The rest of that day is fetched when the user scrolls
   * to it.
   */
  #settle(hasFailed: boolean, isCertain: boolean, cutOffDay: Date | undefined): void {
    this.#isFetching = false;
    const direction = this.actionType.peek();
    if (!direction) {
      if (!this.#hasAnswer && this.#rangeBeforeRefresh) {
        [this.startDate, this.endDate] = this.#rangeBeforeRefresh;
      } else {
        if (cutOffDay && cutOffDay > this.startDate) this.endDate = cutOffDay;
        this.#incompleteRanges.value = isCertain ? [] : [[this.startDate, this.endDate]];
      }
      this.status.value = this.#hasAnswer || this.#rangeBeforeRefresh ? 'loaded' : 'failed';
      return;
    }
    this.hasPageFailed.value = hasFailed;
    if (hasFailed) return;
    const { startDate, endDate } = this;
    if (direction === 'next') this.endDate = cutOffDay && cutOffDay > endDate ? cutOffDay : addDays(endDate, daysAfter);
    else
      this.startDate =
        cutOffDay && addDays(cutOffDay, 1) < startDate ? addDays(cutOffDay, 1) : addDays(startDate, -daysBefore);
    const added: DayRange = direction === 'next' ? [endDate, this.endDate] : [this.startDate, startDate];
    if (!isCertain) this.#incompleteRanges.value = [...this.#incompleteRanges.peek(), added];
    this.actionType.value = null;
  }
}
