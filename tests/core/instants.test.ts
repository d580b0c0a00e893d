/*
 * Checks that appointments are assigned to the user's days although the server writes its times
 * with another offset. The sample's activities are replaced by four appointments around one day.
 * The same query then runs offline, online and through the search service, and must list the same
 * subjects in the same order.
 */
import { createSeed } from 'crm-server';
import { afterEach, expect, test, vi } from 'vitest';
import { actions, services, state } from 'vkcore';
import { connect, signIn } from './support.ts';

const { store } = state;

afterEach(() => void vi.useRealTimers());

/** Returns an hour of a day in December, in the user's time zone, as a server in Sydney writes it. */
function sydneyTime(day: number, hour: number): string {
  // Moving the instant forward by eleven hours makes the UTC text show the clock in Sydney. For a
  // user in UTC, day 28 at 22:00 becomes 2026-12-29T09:00:00+11:00: the same instant with another
  // date.
  const sydney = new Date(new Date(2026, 11, day, hour).getTime() + 11 * 60 * 60_000);
  return `${sydney.toISOString().slice(0, 19)}+11:00`;
}

/** Day in December and hour at which each appointment starts. */
const appointmentStarts = {
  'late yesterday': [27, 22],
  'early today': [28, 8],
  'late today': [28, 22],
  'early tomorrow': [29, 8],
} as const;

const sinceMidnight = { id: 'ActivityStartDate', operator: 'gte', value: '[$sysdate]' };

test.for([
  ['today', [], ['early today', 'late today']],
  ['upcoming', [], ['early today', 'late today', 'early tomorrow']],
  ['default', [sinceMidnight], ['early today', 'late today', 'early tomorrow']],
] as const)(
  'lists appointments by the days of the user, not of a server in another time zone, also offline: query "%s" with %j',
  async ([name, dynamicParams, subjects]) => {
    // At 15:00, "early today" is already over. It still belongs to "upcoming", which therefore
    // starts at midnight.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 28, 15) });
    const seed = createSeed({ accounts: 10 });
    const activities = seed.resources.activities;
    if (!activities) throw new Error('The sample has no activities');
    const records = Object.entries(appointmentStarts).map(([Subject, [day, hour]], index) => {
      const times = { ActivityStartDate: sydneyTime(day, hour), ActivityEndDate: sydneyTime(day, hour + 1) };
      return { ActivityFunctionCode: 'APPOINTMENT', ActivityId: index + 1, Subject, ...times };
    });
    const { phone } = await connect({
      ...seed,
      resources: { ...seed.resources, activities: { ...activities, records } },
    });
    await signIn();
    await services.ElasticEntityHandler.getInstance().createEntitiesMap();
    let screens = 0;
    // Each call uses a new key, so it can't pick up the rows of an earlier one. Offline, it
    // doesn't wait for a remote load.
    const list = async (useElastic: boolean, query: actions.RouteDef['query'] = { name: [name], dynamicParams }) => {
      const key = `screen${screens++}`;
      const entry = () => store.getState().list[key];
      const isOnline = services.DeviceInfoProvider.getInstance().isOnline();
      await store.dispatch(actions.fetch(key, { objectName: 'appointments', query, useElastic }));
      await vi.waitUntil(() => entry()?.isLoading === false && (!isOnline || entry()?.isRemoteLoading === false));
      return entry()
        ?.data?.getRows()
        .map((row) => row.get('Subject'));
    };
    // Loads the appointments without conditions while online, so that the offline query has stored
    // records to filter.
    await list(false, { name: ['default'] });
    phone.network.goOffline();
    expect(await list(false)).toEqual(subjects);
    phone.network.goOnline();
    expect([await list(false), await list(true)]).toEqual([subjects, subjects]);
  },
);
