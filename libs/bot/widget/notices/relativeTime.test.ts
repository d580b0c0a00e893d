/*
 * Checks which unit and count describe an elapsed time, and that `untilChange` is exact: the
 * description still holds one millisecond before it runs out and differs once it has.
 */
import { expect, test } from 'vitest';
import { relativeTime } from './relativeTime.ts';

const minute = 60;
const hour = 60 * minute;
const day = 24 * hour;

// A unit's highest count is inclusive, so one hour is still 60 minutes and hours only start at 61
// minutes.
test.for([
  [-30, 'relTimeNow', 0],
  [9, 'relTimeNow', 0],
  [10, 'relTimeMoment', 0],
  [minute, 'relTimeMin', 1],
  [hour, 'relTimeMin', 60],
  [hour + minute, 'relTimeHr', 1],
  [day + hour, 'relTimeDay', 1],
  [100 * day, 'relTimeMon', 3],
  [400 * day, 'relTimeYr', 1],
] as const)(
  'describes %d seconds as %s %d, and returns the time until the description changes',
  ([seconds, key, count]) => {
    const time = relativeTime(seconds * 1000);
    expect(time).toMatchObject({ key, count });
    const { key: nextKey, count: nextCount } = relativeTime(seconds * 1000 + time.untilChange);
    expect([nextKey, nextCount]).not.toEqual([key, count]);
    expect(relativeTime(seconds * 1000 + time.untilChange - 1)).toMatchObject({ key, count });
  },
);
