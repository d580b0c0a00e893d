/*
 * Checks the notification methods of the manager against a simulated phone. The main test is one
 * sequence on one database: four rows are added, and each later step relies on the sequence
 * numbers 1 to 4 and on what earlier steps deleted or changed. The session switch set between the
 * inserts decides whether a row keeps its texts.
 */
import { DatabaseError } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { afterEach, expect, it, vi } from 'vitest';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { startSample } from '../database.testing.ts';

afterEach(() => {
  Runtime.current.end();
});

const minute = 60_000;
const day = 24 * 60 * minute;
/**
 * A negative argument gives a future time, which the test uses for a reminder that is still to
 * come.
 */
const timeAgo = (time: number) => new Date(Date.now() - time);

it('stores notifications for 30 days, and their texts only while records may be stored', async () => {
  const phone = new SimulatedPhone();
  const manager = await startSample(phone);
  const session = WebStoreFactory.getSessionStore();
  session.set('offline_readEnabled', true);
  expect(await manager.addNotification('visit', timeAgo(31 * day), 'reminder', 'Visit', 'Soon')).toBe(1);
  await manager.addNotification('visit', timeAgo(29 * day), 'reminder', 'Visit', 'Soon', 'visits', 7);
  session.set('offline_readEnabled', false);
  await manager.addNotification('news', timeAgo(minute), 'push', 'News', 'Big');
  await manager.addNotification('visit', timeAgo(-day), 'reminder', 'Visit');

  // Sequence numbers follow the order of insertion, so the row from 31 days ago is 1, and its
  // removal leaves 2, 3 and 4.
  const idsOf = (rows: readonly { readonly seq_no?: unknown }[]) => rows.map(({ seq_no }) => seq_no);
  await manager.deleteExpiredNotifications();
  expect(idsOf(await manager.getAllNotifications())).toEqual([2, 3, 4]);
  expect(idsOf(await manager.getFiredNotifications())).toEqual([2, 3]);
  expect(await manager.getAllPushNotifications()).toMatchObject([{ entity_id: 'news', header: null, message: null }]);
  expect(await manager.lookupNotifications('visit')).toEqual([2, 4]);
  expect(await manager.lookupNotifications('visit', undefined, 7)).toEqual([2]);

  const time = timeAgo(0);
  // Without a key this call changes nothing. The next one matches key 7, so row 2 alone moves to
  // the new time.
  await manager.updateNotificationData('visit', time, 'Tour', 'Now');
  await manager.updateNotificationData('visit', time, 'Tour', 'Now', 7);
  expect(await manager.lookupNotifications('visit', time)).toEqual([2]);
  await manager.deleteNotifications([2, 3]);
  expect(await manager.getAllNotifications()).toMatchObject([{ seq_no: 4, header: null }]);

  const log = vi.spyOn(VKCoreLogger.getLogger(), 'error').mockImplementation(() => {});
  phone.fail('databases.execute', new DatabaseError('statement', 'disk full'));
  expect(await manager.addNotification('visit', time, 'reminder', 'Visit')).toBe(-1);
  expect(log.mock.calls).toEqual([['Error trying to add notification.  ERROR: disk full']]);
});
