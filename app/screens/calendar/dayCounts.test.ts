import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { toDayKey } from './appointmentRows.ts';
import { DayCounts } from './dayCounts.ts';

useOfflineApp();
let visit: ScreenVisit;
beforeEach(() => {
  visit = new ScreenVisit('calendar-1');
});
afterEach(() => {
  visit.end();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

function createCounts() {
  const counts = new DayCounts(visit, 'appointments');
  const fetchSpy = vi.spyOn(counts, '_fetchAggregation').mockImplementation(() => {});
  return { counts, takeRequests: () => fetchSpy.mock.calls.splice(0).map((range) => range.map(toDayKey)) };
}

it('counts the months around the shown one, and each day only once', () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 10), toFake: ['Date'] });
  const { counts, takeRequests } = createCounts();
  counts.fetchAggregation({ startDate: new Date(2026, 1, 23), endDate: new Date(2026, 3, 9) });
  // Three months before March and three after it, without the loaded days.
  expect(takeRequests()).toEqual([
    ['2025-12-01', '2026-02-23'],
    ['2026-04-09', '2026-07-01'],
  ]);
  const showMonth = (month: number) => {
    counts.currentDate = new Date(2026, month, 1);
    counts.fetchAggregation();
    return takeRequests();
  };
  expect([showMonth(2), showMonth(1), showMonth(1), showMonth(3), showMonth(3)]).toEqual([
    [],
    [['2025-09-01', '2025-12-01']],
    [],
    [['2026-07-01', '2026-10-01']],
    [],
  ]);
});

it('counts all days when no days are loaded yet', () => {
  const { counts, takeRequests } = createCounts();
  counts.currentDate = new Date(2026, 2, 1);
  counts.fetchAggregation();
  expect(takeRequests()).toEqual([['2025-12-01', '2026-07-01']]);
});
