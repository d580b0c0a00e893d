/*
 * Checks how the head of a summary shows when an activity takes place: times in the start field,
 * days in the end field. Each test builds a section whose fields hold a marker text and passes it
 * to `updateFieldsInSummary`. That function returns nothing and changes the fields in place, so
 * the tests read the same section again afterwards.
 */
import { observable, unwrap } from 'kxs/kxobservable';
import { beforeEach, expect, it } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import type { CollectionSection } from '../../layout/layoutTemplate.ts';
import { updateFieldsInSummary } from './activityDates.ts';

useOfflineApp();

beforeEach(async () => {
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim', ProfileOptions: '' });
});
const makeHeadSection = (...names: readonly string[]): CollectionSection => ({
  kind: 'collection',
  templateType: undefined,
  items: names.map((name) => ({
    name,
    rawDisplayType: 'datetime',
    showLabel: true,
    hidden: false,
    value: observable<unknown>('as before'),
  })),
});

// The second appointment crosses midnight but lasts 4 hours, so only its first day is shown. The
// third lasts 73.5 hours, over the limit of 24, so both days appear. In the last two, the "Z" is
// cut off before the times are compared with the first and last second of a day.
it.each([
  { from: '2031-12-30T08:00:00', to: '2031-12-30T09:30:00', shown: ['8:00 AM–9:30 AM', 'December 30, 2031'] },
  { from: '2031-12-30T22:00:00', to: '2031-12-31T02:00:00', shown: ['10:00 PM–2:00 AM', 'December 30, 2031'] },
  {
    from: '2031-12-28T08:00:00',
    to: '2031-12-31T09:30:00',
    shown: ['8:00 AM–9:30 AM', 'December 28, 2031 to December 31, 2031'],
  },
  { from: '2031-12-30T00:00:00Z', to: '2031-12-30T23:59:59Z', shown: ['All day', 'December 30, 2031'] },
  {
    from: '2031-12-30T00:00:00Z',
    to: '2031-12-31T23:59:59Z',
    shown: ['All day', 'December 30, 2031 to December 31, 2031'],
  },
])('shows the times and the day of an appointment from $from to $to', ({ from, to, shown }) => {
  const head = makeHeadSection('ActivityStartDate', 'ActivityEndDate');
  updateFieldsInSummary({ ActivityStartDate: from, ActivityEndDate: to }, [head], 'appointments');
  expect(head.items.map(({ value }) => unwrap(value))).toEqual(shown);
});

it('changes neither the dates of other object types, nor a start field without an end field', () => {
  const values = { ActivityStartDate: '2031-12-30T08:00:00', ActivityEndDate: '2031-12-30T09:00:00' };
  const heads = [
    makeHeadSection('ActivityStartDate', 'ActivityEndDate'),
    makeHeadSection('ActivityStartDate'),
  ] as const;
  updateFieldsInSummary(values, [heads[0]], 'tasks');
  updateFieldsInSummary(values, [heads[1]], 'appointments');
  // Two fields from the first section and one from the second.
  expect(heads.flatMap(({ items }) => items.map(({ value }) => unwrap(value)))).toEqual(Array(3).fill('as before'));
});
