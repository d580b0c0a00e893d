/*
 * Checks which differences between requests change the key of a stored page. The shared shape gets
 * an extra query that uses the current time, and `keyAt` creates keys at a simulated time.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { sampleShape } from '../../model/library.testing.ts';
import { Query } from '../../model/query.ts';
import { QueryParam } from '../../model/queryParam.ts';
import { createPageUrl, getPageKey } from './pageUrl.ts';

const shape = sampleShape('DealMaster');
const upcoming = { id: 'CloseDate', operator: 'gte', value: '[$sysdatetime]' } as const;
shape.queries.set('upcoming', new Query({ id: 'upcoming', type: 'qbe', params: [upcoming] }));

const keyAt = (time: string, values = {}, dynamicParams: QueryParam[] = []) => {
  vi.setSystemTime(time);
  return getPageKey({ shape, queryNames: ['upcoming'], queryValues: values, dynamicParams });
};

// `setSystemTime` replaces the date even without fake timers, so it has to be restored.
afterEach(() => {
  vi.useRealTimers();
});

test('the key of a page of upcoming records stays the same all day', () => {
  const [morning, evening, tomorrow] = ['2026-12-26T08:00:00', '2026-12-26T20:00:00', '2026-12-27T08:00:00'] as const;
  const queryValues = { CloseDate: '[$sysdatetime]' };
  const dynamic = [new QueryParam(upcoming)];
  // The current time can come from the query itself, a given value or a dynamic condition, and
  // each is replaced separately.
  expect(keyAt(evening)).toBe(keyAt(morning));
  expect(keyAt(evening, queryValues)).toBe(keyAt(morning, queryValues));
  expect(keyAt(evening, {}, dynamic)).toBe(keyAt(morning, {}, dynamic));
  // The key must still contain the day, or yesterday's page would pass for today's.
  expect(keyAt(tomorrow)).not.toBe(keyAt(morning));
});

test("the key of a page doesn't depend on the server's version, unknown parameters or default values", () => {
  const page = { shape, queryNames: ['default'], queryValues: { Name: 'Boat' }, orderBy: 'default' };
  const url = createPageUrl({ ...page, offset: 0, limit: 50 });
  // Read before the version is set, because that changes this same object.
  const key = url.getURI();
  url.setFwkVersion(9);
  expect(url.getURI()).not.toBe(key);
  expect(getPageKey({ ...page, queryValues: { Unknown: 1, Name: 'Boat' } })).toBe(key);
  expect(getPageKey({ ...page, offset: 50, limit: 50 })).not.toBe(key);
});
