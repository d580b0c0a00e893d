import { expect, test } from 'vitest';
import { readListRange, toListPart } from './listRange.ts';

interface Manners {
  /** Maximum number of records per answer. */
  readonly most?: number;
  /** Omits every n-th record, after the page has been selected. */
  readonly hides?: number;
  /** Reports the size of the page before records were omitted. */
  readonly saysLimit?: boolean;
  /** How the server reports whether there are more records. */
  readonly says?: 'hasMore' | 'totalResults' | 'nothing';
}

/** Simulates a server with 120 records. `requested` contains the requests. */
function serve({ most = 500, hides = 0, saysLimit = false, says = 'hasMore' }: Manners) {
  const places = Array.from({ length: 120 }, (_, index) => ({ Key: index }));
  const requested: string[] = [];
  const load = async (offset: number, wanted: number) => {
    requested.push(`${offset}+${wanted}`);
    const limit = Math.min(wanted, most);
    const items = places.slice(offset, offset + limit).filter(({ Key }) => !hides || Key % hides > 0);
    const more = { hasMore: offset + limit < places.length, totalResults: places.length, nothing: undefined };
    const part = toListPart(
      { items, ...(saysLimit && { limit }), ...(says !== 'nothing' && { [says]: more[says] }) },
      offset,
    );
    if (!part) throw new Error('It lists nothing');
    return part;
  };
  return { requested, load, visible: places.filter(({ Key }) => !hides || Key % hides > 0).length };
}

test.for<[string, Manners, requests: readonly number[]]>([
  ['returns complete pages', {}, [1, 1, 1]],
  ['returns smaller pages', { most: 25 }, [2, 2, 1]],
  ['returns smaller pages, and reports only the total', { most: 25, says: 'totalResults' }, [2, 2, 1]],
  ['returns smaller pages, and reports nothing', { most: 25, says: 'nothing' }, [2, 2, 2]],
  ['omits records', { hides: 10, saysLimit: true }, [2, 2, 1]],
  ['returns smaller pages, and omits records', { most: 25, hides: 10 }, [3, 3, 1]],
  [
    'returns smaller pages, omits records, and reports its page size',
    { most: 25, hides: 10, saysLimit: true },
    [2, 2, 1],
  ],
  ['omits nearly all records', { hides: 1 }, [1, 1, 1]],
])('reads each record exactly once if the server %s', async ([, manners, requests]) => {
  const { load, requested, visible } = serve(manners);
  const found: unknown[] = [];
  const counts: number[] = [];
  for (const offset of [0, 50, 100]) {
    const before = requested.length;
    const { items, hasMore } = await readListRange(load, offset, 50, ({ Key }) => Key);
    found.push(...items.map(({ Key }) => Key));
    counts.push(requested.length - before);
    expect(hasMore).toBe(offset < 100);
  }
  expect([new Set(found).size, found.length]).toEqual([visible, visible]);
  expect(counts).toEqual(requests);
});

test('omits empty entries, also among child items', () => {
  const Note = { items: [null, { NoteId: 1 }] };
  const part = toListPart({ items: [null, { Key: 1, Note }, 'gap'], hasMore: 'true' }, 0);
  expect(part).toMatchObject({ items: [{ Key: 1, Note: { items: [{ NoteId: 1 }] } }], count: 3, hasMore: true });
});
