/*
 * Checks what happens to the appointments of a repeating activity when the series itself is
 * changed. Each test starts a server with its own demo data, creates a series with POST, changes
 * single appointments or the series with PATCH, and reads the appointments back by
 * `RecurSeriesId`. The steps within a test build on each other, so their order matters. Days are
 * either relative to today, where past and future must differ, or in 2038, where all appointments
 * are still ahead.
 */
import { expect, onTestFinished, test } from 'vitest';
import { createSeed } from './index.ts';
import { recordsPath, startForTest } from './server.testing.ts';

const activities = `${recordsPath}/activities`;
const dayLength = 86_400_000;

interface Appointment {
  readonly ActivityId: number;
  readonly RecurRecType: string;
  readonly ActivityStartDate: string;
  readonly StatusCode: string;
  readonly Location: string;
  readonly InteractionId?: number | null;
}

test('changing a series leaves past appointments alone, and keeps what users have changed in future ones', async () => {
  const { call } = await startForTest(onTestFinished, { seed: createSeed() });
  const today = Math.floor(Date.now() / dayLength);
  const toTime = (day: number, hour: number) => new Date((today + day) * dayLength + hour * 3_600_000).toISOString();
  // Every sixth day from -7, five times, gives -7, -1, 5, 11 and 17, so that two appointments are
  // past and three are ahead.
  const series = {
    ...{ Subject: 'Round', ActivityFunctionCode: 'APPOINTMENT', StatusCode: 'COMPLETE', Location: 'Cork' },
    ...{ ActivityStartDate: toTime(-7, 9), ActivityEndDate: toTime(-7, 10), RecurRecType: 'S', RecurTimeZone: 'UTC' },
    ...{ RecurTypeCode: 'DAILY', RecurEveryOptionFlag: true, RecurFrequency: 6, RecurNumberOfInstances: 5 },
    InteractionId: 7,
  };
  const { ActivityId } = (await call('POST', activities, series)).body;
  const read = async (): Promise<readonly Appointment[]> => {
    const { items } = (await call('GET', `${activities}?q=RecurSeriesId=${ActivityId}&limit=50`)).body;
    // ISO times in UTC sort correctly as text, so the positions taken from this list follow the
    // calendar.
    return items.sort((one: Appointment, other: Appointment) =>
      one.ActivityStartDate.localeCompare(other.ActivityStartDate),
    );
  };
  const describe = async () =>
    (await read()).map(({ ActivityStartDate: start, StatusCode, Location }) => {
      const day = Math.floor(Date.parse(start) / dayLength) - today;
      return `${day} ${start.slice(11, 13)} ${StatusCode} ${Location}`;
    });
  const change = (key: number | undefined, values: object) => call('PATCH', `${activities}/${key}`, values);
  const [past, , next, moved, deleted] = await read();
  // Only the first appointment keeps the link to the call from which the series was created.
  expect([past?.InteractionId, next?.InteractionId ?? null], 'the logged call').toEqual([7, null]);
  expect(await describe()).toEqual([
    '-7 09 COMPLETE Cork',
    '-1 09 COMPLETE Cork',
    '5 09 NOT_STARTED Cork',
    '11 09 NOT_STARTED Cork',
    '17 09 NOT_STARTED Cork',
  ]);

  for (const appointment of [past, next])
    await call('POST', `${activities}/${appointment?.ActivityId}/child/Note`, { NoteTxt: 'Bring samples' });
  await change(next?.ActivityId, { StatusCode: 'IN_PROGRESS' });
  await change(moved?.ActivityId, {
    ActivityStartDate: toTime(12, 15),
    ActivityEndDate: toTime(12, 16),
    Location: 'Tralee',
  });
  await call('DELETE', `${activities}/${deleted?.ActivityId}`);

  const times = { ActivityStartDate: toTime(-7, 13), ActivityEndDate: toTime(-7, 14) };
  // The rule now gives -7, -1, 5, 11, 17 and 23 at 13:00. Past ones keep their time and place, 5
  // takes the new ones but keeps its status, the one moved from 11 stays at 12, the deleted 17
  // doesn't return, and 23 is added.
  await change(ActivityId, { ...times, Location: 'Kerry', RecurNumberOfInstances: 6 });
  expect(await describe()).toEqual([
    '-7 09 COMPLETE Cork',
    '-1 09 COMPLETE Cork',
    '5 13 IN_PROGRESS Kerry',
    '12 15 NOT_STARTED Tralee',
    '23 13 NOT_STARTED Kerry',
  ]);
  // Notes belong to a single appointment, so they would be lost if the change replaced the records
  // instead of updating them.
  for (const appointment of [past, next]) {
    const notes = await call('GET', `${activities}/${appointment?.ActivityId}/child/Note`);
    expect(notes.body.items).toMatchObject([{ NoteTxt: 'Bring samples' }]);
  }

  // Every 12 days, twice, leaves only -7 and 5. The past -1 stays nevertheless, whereas 12 and 23
  // disappear, although the user had moved the former.
  await change(ActivityId, { RecurFrequency: 12, RecurNumberOfInstances: 2 });
  expect(await describe()).toEqual(['-7 09 COMPLETE Cork', '-1 09 COMPLETE Cork', '5 13 IN_PROGRESS Kerry']);

  // Without a type the series no longer repeats, and its new start on day 5 matches the remaining
  // future appointment, which moves back to 09:00.
  await change(ActivityId, { RecurTypeCode: null, ActivityStartDate: toTime(5, 9), ActivityEndDate: toTime(5, 10) });
  expect((await describe()).at(-1)).toBe('5 09 IN_PROGRESS Kerry');
  const kinds = (await read()).map(({ RecurRecType }) => RecurRecType ?? null);
  expect(kinds, 'single appointments').toEqual([null, null, null]);
});

test('moving a series to earlier days keeps an appointment that the user has moved beyond its new end', async () => {
  const { call } = await startForTest(onTestFinished, { seed: createSeed() });
  const toTimes = (day: string) => ({
    ActivityStartDate: `2038-03-${day}T09:00:00Z`,
    ActivityEndDate: `2038-03-${day}T10:00:00Z`,
  });
  const rule = { RecurTypeCode: 'WEEKLY', RecurWedFlag: true, RecurNumberOfInstances: 2, RecurTimeZone: 'UTC' };
  const series = { Subject: 'Round', RecurRecType: 'S', ...rule, ...toTimes('03') };
  const { ActivityId } = (await call('POST', activities, series)).body;
  const read = async () => (await call('GET', `${activities}?q=RecurSeriesId=${ActivityId}`)).body.items;
  // Moves the second appointment from Wednesday the 10th to Tuesday the 9th.
  await call('PATCH', `${activities}/${(await read())[1].ActivityId}`, toTimes('09'));
  // Two Mondays from the 1st are the 1st and the 8th. The moved appointment on the 9th lies after
  // both, but still counts as the second, so no other appears on the 8th.
  const mondays = { RecurMonFlag: true, RecurWedFlag: false, ...toTimes('01') };
  await call('PATCH', `${activities}/${ActivityId}`, mondays);
  const days = (await read()).map(({ ActivityStartDate }: Appointment) => ActivityStartDate.slice(8, 10));
  expect(days).toEqual(['01', '09']);
});

test.for([
  ['later in the same week', -5, [-8, -1, 2, 9, 16]],
  ['to the future', 3, [-8, -1, 3, 10, 17, 24]],
] as const)('a series that has begun, and is moved %s, has all upcoming appointments', async ([, newDay, expected]) => {
  const { call } = await startForTest(onTestFinished, { seed: createSeed() });
  const today = Math.floor(Date.now() / dayLength);
  // Starting at midnight UTC makes the division by the day's length below give whole numbers.
  const toTimes = (day: number) => ({
    ActivityStartDate: new Date((today + day) * dayLength).toISOString(),
    ActivityEndDate: new Date((today + day) * dayLength + 60_000).toISOString(),
  });
  // Creates -8, -1, 6 and 13. A start on -5 gives -5, 2, 9 and 16, of which -5 is already past and
  // isn't added. A start on 3 gives four upcoming ones. Both cases keep -8 and -1.
  const rule = { RecurTypeCode: 'DAILY', RecurEveryOptionFlag: true, RecurFrequency: 7, RecurNumberOfInstances: 4 };
  const series = { Subject: 'Round', RecurRecType: 'S', RecurTimeZone: 'UTC', ...rule, ...toTimes(-8) };
  const { ActivityId } = (await call('POST', activities, series)).body;
  await call('PATCH', `${activities}/${ActivityId}`, toTimes(newDay));
  const { items } = (await call('GET', `${activities}?q=RecurSeriesId=${ActivityId}`)).body;
  const days = items.map((item: Appointment) => Date.parse(item.ActivityStartDate) / dayLength - today);
  expect(days.sort((one: number, other: number) => one - other)).toEqual(expected);
});

test('a series that begins with its second date keeps all later appointments where they are', async () => {
  const { call } = await startForTest(onTestFinished, { seed: createSeed() });
  const toTimes = (day: string) => ({
    ActivityStartDate: `2038-03-${day}T09:00:00Z`,
    ActivityEndDate: `2038-03-${day}T10:00:00Z`,
  });
  // Wednesdays from the 3rd to the 31st: 3, 10, 17, 24 and 31. With an end date instead of a
  // count, a later start doesn't add appointments at the end.
  const rule = { RecurTypeCode: 'WEEKLY', RecurWedFlag: true, RecurEndDate: '2038-03-31', RecurTimeZone: 'UTC' };
  const series = { Subject: 'Round', RecurRecType: 'S', ...rule, ...toTimes('03') };
  const { ActivityId } = (await call('POST', activities, series)).body;
  // Pairs of day and key show whether an appointment is still the same record, not merely another
  // one on the same day.
  const read = async (): Promise<readonly (readonly [string, number])[]> =>
    (await call('GET', `${activities}?q=RecurSeriesId=${ActivityId}`)).body.items
      .map((item: Appointment) => [item.ActivityStartDate.slice(8, 10), item.ActivityId])
      .sort();
  const [, second, third, ...others] = await read();
  await call('PATCH', `${activities}/${third?.[1]}`, toTimes('18'));
  // Drops the 3rd. The others must not each shift by one position, which would give them the dates
  // of their neighbours.
  await call('PATCH', `${activities}/${ActivityId}`, toTimes('10'));
  expect(await read()).toEqual([second, ['18', third?.[1]], ...others]);
  // Back at the 3rd, the series gets one appointment with a key that isn't known beforehand, while
  // the rest keep theirs, including the one moved to the 18th.
  await call('PATCH', `${activities}/${ActivityId}`, toTimes('03'));
  expect(await read()).toEqual([['03', expect.any(Number)], second, ['18', third?.[1]], ...others]);
});
