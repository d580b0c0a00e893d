/*
 * Follows one announcement through fake time, from typing through loading to new results and a
 * failure. The lists are plain objects with just the two observables that `FoundAnnouncement`
 * reads, so the test controls when each one is ready.
 */
import { observable } from 'kxs/kxobservable';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { createAccessibilityMessage } from '../../shell/accessibility.ts';
import { FoundAnnouncement } from './foundAnnouncement.ts';
import type { RecordList } from './recordList.ts';

useOfflineApp();
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const createList = (status: string) => ({
  status: observable(status),
  foundCount: observable({ count: 0, hasMore: false }),
});

it('announces the number of found records when the user has stopped typing and the lists are ready', () => {
  const message = createAccessibilityMessage();
  const [groups, items] = [createList('shown'), createList('waiting')];
  groups.foundCount.value = { count: 2, hasMore: false };
  const announcement = new FoundAnnouncement();
  const lists = [groups, items] as unknown as readonly RecordList[];
  announcement.start(lists);
  vi.advanceTimersByTime(900);
  // Typing again after 900 ms cancels the first timer. The new one is due at 1900 ms, so nothing
  // is announced at 1800 ms even though both lists are ready by then.
  announcement.start(lists);
  vi.advanceTimersByTime(900);
  items.foundCount.value = { count: 25, hasMore: true };
  items.status.value = 'shown';
  expect(message.value.text).toBe('');
  vi.advanceTimersByTime(100);
  // The lists are added up: 2 + 25 = 27. The plus sign appears because one of them has more.
  expect(message.value.text).toBe('27+ found');
  groups.foundCount.value = { count: 0, hasMore: false };
  items.foundCount.value = { count: 0, hasMore: false };
  // No time has to pass here, since the lists are now being watched.
  expect(message.value.text).toBe('Nothing found');
  announcement.end();
  items.foundCount.value = { count: 1, hasMore: false };
  expect(message.value.text).toBe('Nothing found');

  items.foundCount.value = { count: 0, hasMore: false };
  announcement.start(lists);
  vi.advanceTimersByTime(1000);
  // Screen readers repeat a text only if it has changed.
  expect(message.value.text).toBe('Nothing found\u00A0');
  // The failure is announced only because the total is 0. With records in the other list, their
  // number would be announced instead.
  items.status.value = 'failed';
  expect(message.value.text).toBe('Couldn’t load the list');
  announcement.end();
});
