/*
 * Checks how the clock of a time zone turns wall times into moments, above all where clocks skip
 * or repeat an hour. `instantOf` combines the two steps that a caller needs: `parse` finds the
 * setting, and `ofset` gives its distance from UTC. Zone objects are cached by id, so rows for the
 * same zone share the offsets found before, and the results mustn't depend on the order of the
 * rows.
 */
import { expect, test } from 'vitest';
import { CrvTimeZone } from '../../../ids/kxcrvtimezone.ts';

/**
 * The wall time is read as if it were UTC, then moved by the minutes that the zone is behind UTC.
 * For 08:00 in New York in July, that's 240 minutes, which gives 12:00.
 */
const instantOf = (zone: string, wallTime: string, dst?: boolean) => {
  const clock = CrvTimeZone.getInstance().getZone(zone);
  const time = Date.parse(`${wallTime}Z`);
  return new Date(time + clock.ofset(clock.parse(time, dst)) * 60_000).toISOString().slice(0, 16);
};

test.each([
  ['America/New_York', '2023-07-01T08:00', '2023-07-01T12:00'],
  ['America/New_York', '2023-12-01T08:00', '2023-12-01T13:00'],
  // Hours around both clock changes.
  ['America/New_York', '2023-03-12T01:59', '2023-03-12T06:59'],
  ['America/New_York', '2023-03-12T02:30', '2023-03-12T07:30'],
  ['America/New_York', '2023-03-12T03:00', '2023-03-12T07:00'],
  ['America/New_York', '2023-11-05T00:59', '2023-11-05T04:59'],
  ['America/New_York', '2023-11-05T02:00', '2023-11-05T07:00'],
  ['Australia/Lord_Howe', '2023-10-01T02:15', '2023-09-30T15:45'],
  ['Asia/Kolkata', '2023-07-01T00:00', '2023-06-30T18:30'],
  // The clocks skip midnight in Santiago, and a whole day in Apia.
  ['America/Santiago', '2024-09-08T00:00', '2024-09-08T04:00'],
  ['Pacific/Apia', '2011-12-30T12:00', '2011-12-30T22:00'],
  ['Pacific/Apia', '2011-12-31T00:00', '2011-12-30T10:00'],
  // `zoneLinks` maps this time zone to one that has other offsets today.
  ['Atlantic/Azores', '2024-07-01T12:00', '2024-07-01T12:00'],
  ['UTC', '1969-12-31T23:59', '1969-12-31T23:59'],
])('in %s, %s is %s UTC', (zone, wallTime, instant) => {
  // A skipped time uses the offset before the change. 02:30 on March 12 is moved by 300 minutes to
  // 07:30 UTC, when clocks in New York show 03:30.
  expect(instantOf(zone, wallTime)).toBe(instant);
});

test('an hour that occurs twice is in standard time, unless daylight saving time is requested', () => {
  for (const [zone, wallTime, winter, summer] of [
    ['Europe/Paris', '2023-10-29T02:30', '2023-10-29T01:30', '2023-10-29T00:30'],
    ['Europe/Dublin', '2023-10-29T01:30', '2023-10-29T01:30', '2023-10-29T00:30'],
    ['America/New_York', '2023-11-05T01:30', '2023-11-05T06:30', '2023-11-05T05:30'],
  ] as const) {
    // Both offsets fit these times. In Paris they are -120 and -60 minutes, and requesting
    // daylight saving time selects the smaller number, which is the earlier moment.
    expect([instantOf(zone, wallTime), instantOf(zone, wallTime, true)]).toEqual([winter, summer]);
  }
});

test('an unknown time zone throws', () => {
  // The constructor throws before `getZone` stores anything, so the same id throws again on the
  // next call.
  expect(() => CrvTimeZone.getInstance().getZone('Moon/Base')).toThrow('Moon/Base');
});
