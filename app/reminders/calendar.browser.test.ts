/*
 * Checks the texts that describe a recurring appointment, and the transfer of events from the
 * phone's calendar. `generateApptRecurPattern` returns the rhythm at index 0 and the period at
 * index 1, which are tested separately. The last test gives the simulated phone an event and looks
 * at what `sync` hands over for storage.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { DEVICE_CALENDAR_NAME } from '../vocabulary/device.ts';
import { getVKCal, sync } from './deviceCalendar.ts';
import { generateApptRecurPattern } from './recurrence.ts';

const app = useOfflineApp();

afterEach(() => vi.restoreAllMocks());

// Without `RecurEveryOptionFlag`, a daily series ignores its frequency of 3 and means weekdays.
// Weekly days are listed in calendar order, not in that of the flags.
it.each([
  [{ RecurTypeCode: 'DAILY', RecurFrequency: 3 }, 'Every weekday'],
  [{ RecurTypeCode: 'DAILY', RecurFrequency: 3, RecurEveryOptionFlag: true }, 'Every 3 days'],
  [
    { RecurTypeCode: 'WEEKLY', RecurFrequency: 2, RecurWedFlag: true, RecurMonFlag: true },
    'Every 2 weeks on Monday, Wednesday',
  ],
  [{ RecurTypeCode: 'MONTHLY', RecurFrequency: 2, RecurDay: 5 }, 'On day 5, every 2 months'],
  [
    { RecurTypeCode: 'MONTHLY', RecurFrequency: 1, RecurPattern: 'LAST', RecurWeekday: 'FRI' },
    'On the last Friday of every month',
  ],
  [{ RecurTypeCode: 'YEARLY', RecurFrequency: 1, RecurDay: 5, RecurMonth: '3' }, 'Every year on March 5'],
  [{ RecurTypeCode: 'MONTHLY', RecurFrequency: 1 }, undefined],
])('describes %j as "%s"', (values, text) => {
  expect(generateApptRecurPattern(values)[0]).toBe(text);
});

it('describes the period of a series, including the last day if there is one', () => {
  const series = {
    ...{ RecurTypeCode: 'DAILY', RecurEveryOptionFlag: true },
    ActivityStartDate: '2031-03-02T09:00:00',
    ActivityEndDate: '2031-03-02T10:00:00',
  };
  const rangeOf = (values: object) => generateApptRecurPattern({ ...series, ...values })[1];
  expect(rangeOf({ RecurEndDate: '2031-03-20' })).toMatch(/^From March 2, 2031 until March 20, 2031, /);
  expect(rangeOf({ RecurNumberOfInstances: 3 })).toMatch(/^From March 2, 2031, \d/);
  const onMondays = { RecurTypeCode: 'WEEKLY', RecurMonFlag: true };
  // The period starts at the first occurrence: the first Monday after Sunday, March 2 is March 3.
  expect(rangeOf(onMondays), 'the start is a Sunday').toMatch(/^From March 3, 2031, /);
  const wholeDay = { ActivityStartDate: '2031-03-02T00:00:00+00:00', ActivityEndDate: '2031-03-02T23:59:59+00:00' };
  expect(rangeOf(wholeDay)).toBe('From March 2, 2031, all day');
  expect(rangeOf({ ...wholeDay, RecurEndDate: '2031-03-20' })).toBe('From March 2, 2031 until March 20, 2031, all day');
});

it("creates the app's calendar only once, and stores its events for the server", async () => {
  const calendar = await getVKCal();
  expect(await getVKCal()).toEqual(calendar);
  const now = new Date();
  const event = { id: 'e1', title: 'Visit', startDate: now.toISOString(), endDate: now.toISOString() };
  app.phone.calendars.events.set(DEVICE_CALENDAR_NAME, [event]);
  // `sync` creates its own `LocalDataProvider`, so the spy has to sit on the prototype.
  const insert = vi.spyOn(services.LocalDataProvider.prototype, 'insertAppointments').mockResolvedValue();
  // Never rejects, so a failure before the insertion shows only as a missing call of `insert`.
  await sync();
  // The event has no recurrence, which gives null, and no modification date, which gives the
  // current time.
  expect(insert.mock.calls[0]?.[0]).toMatchObject([
    { id: 'e1', data: { Subject: 'Visit', RecurTypeCode: null }, lastModifiedDate: expect.any(Number) },
  ]);
});
