import { toMoment } from '../../../../shell/formatting/moments.ts';
import type { Values } from '../../../../templates/record.ts';
import { readWholeDays } from '../../../../templates/values/activityDates.ts';
import { isOver } from '../../../../templates/values/activityTimes.ts';
import { type FeedItem, isFeedItem, Payload, toText } from './feedItem.ts';

export type FeedKind = 'todo' | 'history';

const readTimes = (payload: Payload): Values => ({
  ActivityStartDate: payload.read('ActivityStartDate', 'valueDateTime'),
  ActivityEndDate: payload.read('ActivityEndDate', 'valueDateTime'),
});

/**
 * Whether the server lists an all-day appointment in the wrong feed. The server uses UTC, and therefore lists today's
 * appointments as past too early in America.
 */
export function isMisplaced(item: unknown, kind: FeedKind): boolean {
  if (!isFeedItem(item) || item.object.type !== 'Appointment') return false;
  const times = readTimes(new Payload(item));
  return readWholeDays('appointments', times).AllDayFlag === true && isOver(times) !== (kind === 'history');
}

/** Returns the time by which the server sorts an item. */
function timeOf(item: FeedItem, kind: FeedKind): number {
  const payload = new Payload(item);
  const time =
    (kind === 'todo' && payload.read('DueDate', 'valueDate')) ||
    toText(readWholeDays('appointments', readTimes(payload)).ActivityStartDate) ||
    payload.read('StartTime', 'valueDateTime') ||
    payload.read('MessageSendDate', 'valueDateTime') ||
    toText(item.published);
  return toMoment(time).getTime();
}

/** Inserts items from the other feed in order of time. The history begins with the latest activity. */
export function addInOrder(items: readonly unknown[], added: readonly unknown[], kind: FeedKind): readonly unknown[] {
  const all = [...items];
  for (const item of added.filter(isFeedItem)) {
    const time = timeOf(item, kind);
    const isNext = (other: unknown) =>
      isFeedItem(other) && (kind === 'todo' ? timeOf(other, kind) > time : timeOf(other, kind) < time);
    const index = all.findIndex(isNext);
    all.splice(index < 0 ? all.length : index, 0, item);
  }
  return all;
}
