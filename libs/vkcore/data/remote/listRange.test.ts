/*
 * Checks that reading a list in three pages of 50 finds each visible record once, however the
 * simulated server cuts, thins out or describes its answers. The server passes its answers through
 * `toListPart`, as `readListRange` expects, and logs each request, so the tests can also compare
 * the number of requests.
 */
import { expect, test } from 'vitest';
import { readListRange, toListPart } from './listRange.ts';

interface ServerBehavior {
  /** Maximum number of records per answer. */
  readonly maxPageSize?: number;
  /** Omits every n-th record, after the page has been selected. */
  readonly omitsEvery?: number;
  /** Reports the size of the page before records were omitted. */
  readonly reportsLimit?: boolean;
  /** How the server reports whether there are more records. */
  readonly reports?: 'hasMore' | 'totalResults' | 'nothing';
}

/** Simulates a server with 120 records. `requested` contains the requests. */
function serve({ maxPageSize = 500, omitsEvery = 0, reportsLimit = false, reports = 'hasMore' }: ServerBehavior) {
  const allItems = Array.from({ length: 120 }, (_, index) => ({ Key: index }));
  const requested: string[] = [];
  const load = async (offset: number, count: number) => {
    requested.push(`${offset}+${count}`);
    const limit = Math.min(count, maxPageSize);
    // Records are omitted after the slice, so an answer can be shorter than its page. With 0
    // nothing is omitted, and with 1 everything is, because `Key % 1` is 0.
    const items = allItems.slice(offset, offset + limit).filter(({ Key }) => !omitsEvery || Key % omitsEvery > 0);
    const more = { hasMore: offset + limit < allItems.length, totalResults: allItems.length, nothing: undefined };
    // With 'nothing', neither property is sent, so `readListRange` continues until an answer
    // brings no new records. That costs the last page a second request, at offset 120.
    const part = toListPart(
      { items, ...(reportsLimit && { limit }), ...(reports !== 'nothing' && { [reports]: more[reports] }) },
      offset,
    );
    if (!part) throw new Error('It lists nothing');
    return part;
  };
  return { requested, load, visible: allItems.filter(({ Key }) => !omitsEvery || Key % omitsEvery > 0).length };
}

// The numbers are the requests that each of three pages needs.
test.for<[string, ServerBehavior, requests: readonly number[]]>([
  ['returns complete pages', {}, [1, 1, 1]],
  ['returns smaller pages', { maxPageSize: 25 }, [2, 2, 1]],
  ['returns smaller pages, and reports only the total', { maxPageSize: 25, reports: 'totalResults' }, [2, 2, 1]],
  ['returns smaller pages, and reports nothing', { maxPageSize: 25, reports: 'nothing' }, [2, 2, 2]],
  ['omits records', { omitsEvery: 10, reportsLimit: true }, [2, 2, 1]],
  ['returns smaller pages, and omits records', { maxPageSize: 25, omitsEvery: 10 }, [3, 3, 1]],
  [
    'returns smaller pages, omits records, and reports its page size',
    { maxPageSize: 25, omitsEvery: 10, reportsLimit: true },
    [2, 2, 1],
  ],
  ['omits nearly all records', { omitsEvery: 1 }, [1, 1, 1]],
])('reads each record exactly once if the server %s', async ([, behavior, requests]) => {
  const { load, requested, visible } = serve(behavior);
  const found: unknown[] = [];
  const counts: number[] = [];
  for (const offset of [0, 50, 100]) {
    const before = requested.length;
    const { items, hasMore } = await readListRange(load, offset, 50, ({ Key }) => Key);
    found.push(...items.map(({ Key }) => Key));
    counts.push(requested.length - before);
    expect(hasMore).toBe(offset < 100);
  }
  // A skipped record makes the set too small, and a repeated one makes the list longer than the
  // set.
  expect([new Set(found).size, found.length]).toEqual([visible, visible]);
  // For example, pages of 25 without every tenth record, and no reported size: 0+50 returns 22
  // records, 22+28 returns 23, and 45+5 returns the last 5. That makes three requests, and the
  // overlap at 22 to 24 is removed by key.
  expect(counts).toEqual(requests);
});

test('omits empty entries, also among child items', () => {
  const Note = { items: [null, { NoteId: 1 }] };
  const part = toListPart({ items: [null, { Key: 1, Note }, 'gap'], hasMore: 'true' }, 0);
  // The count stays 3 although one record is left, because `readListRange` uses it to find the
  // next position on the server.
  expect(part).toMatchObject({ items: [{ Key: 1, Note: { items: [{ NoteId: 1 }] } }], count: 3, hasMore: true });
});
