/*
 * Checks which queued changes count as a contact with account 1. A table row supplies one or more
 * changes, which become the queue in the store. `findPendingContact` then has to find their time
 * or nothing, and `showLastContact` has to choose between that time and a date that the account
 * already has.
 */
import { expect, test } from 'vitest';
import { state } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import type { Values } from '../record.ts';
import { findPendingContact, showLastContact } from './pendingContacts.ts';

useOfflineApp();

const time = '2026-12-31T10:00:00.000Z';
/**
 * Not a contact by itself: the outcome comes from a `wrapUps` change with the same
 * `InteractionId`, so some cases queue both.
 */
const call = ['interactions', { InteractionId: 7, AccountPartyId: 1, StartTime: time }] as const;
const visit = { ActivityId: 7, AccountId: 1, ActivityStartDate: time, StatusCode: 'COMPLETE' };
/**
 * A time after the end of today is a plan and not yet a contact, even with the status COMPLETE.
 */
const nextYear = new Date(Date.now() + 365 * 86_400_000).toISOString();

/** A change in the queue. `before` contains the values that it replaces. */
type Change = readonly [objectType: string, values: Values, type?: 'c' | 'u' | 'd', before?: Values];

// What counts is the difference between before and after. The corrected report was already
// complete at the same time before its change, so it adds no contact, whereas the appointment was
// NOT_STARTED and becomes one. A task is complete too, but its object type has no account and time
// attributes to look up.
test.each<[string, boolean, ...changes: Change[]]>([
  ['a call that reached somebody', true, call, ['wrapUps', { InteractionId: 7, ResolutionCd: 'SPOKEN' }]],
  ['a call without an answer', false, call, ['wrapUps', { InteractionId: 7, ResolutionCd: 'NOT_REACHED' }]],
  ['a call whose outcome isn’t saved yet', false, call],
  ['an email', true, ['conversationMessages', { MessageId: 7, AccountPartyId: 1, SentDate: time }]],
  ['a completed report', true, ['callReports', visit]],
  ['a report for another account', false, ['callReports', { ...visit, AccountId: 2 }]],
  ['a canceled report', false, ['callReports', { ...visit, StatusCode: 'CANCELED' }]],
  ['a report that was deleted again', false, ['callReports', visit], ['callReports', visit, 'd']],
  ['a corrected old report', false, ['callReports', visit, 'u', { Subject: 'Roof' }]],
  ['an appointment that is now completed', true, ['appointments', visit, 'u', { StatusCode: 'NOT_STARTED' }]],
  ['an appointment of next year', false, ['appointments', { ...visit, ActivityStartDate: nextYear }]],
  ['a completed task', false, ['tasks', visit]],
])('%s counts as a pending contact: %s', async (_, isContact, ...changes) => {
  // The changes share the primary key 7, so two changes of one object type merge into one record,
  // as with the deleted report. A call and its `wrapUps` stay separate because the object type is
  // part of the grouping key.
  const data = await Promise.all(
    changes.map(async ([objectType, values, type = 'c', before], seqNo) => ({
      ...{ objectType, seqNo, type, primaryKey: 7, transactionStatus: '' as const, ...(before && { base: [before] }) },
      row: await sampleRecord(objectType, values),
    })),
  );
  state.store.dispatch({ type: 'PTQ_TRANSACTIONS_SUCCESS', data });
  expect(findPendingContact(1)).toBe(isContact ? time : undefined);
  // The pending time replaces the earlier date but not the later one, so a contact that is more
  // recent than the queue stays visible.
  const [earlier, later] = ['2026-11-20T10:00:00Z', '2027-01-01T10:00:00Z'];
  expect([earlier, later].map((date) => showLastContact(date, 1))).toEqual([isContact ? time : earlier, later]);
});
