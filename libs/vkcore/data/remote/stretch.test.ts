/*
 * Runs `readStretch` against an in-memory list whose way of answering differs from case to case,
 * and checks both the records and the number of requests. Each case reads three adjoining
 * stretches from the same fake server, so a wrong step shows up as a missing or repeated key. The
 * last test checks `toListPart` alone.
 */
import { expect, test } from 'vitest';
import { readStretch, toListPart } from './stretch.ts';

interface Manners {
  /** Returns at most this many at a time. */
  readonly most?: number;
  /** Leaves out every so many-th record once the page is cut. */
  readonly hides?: number;
  /** Says how many places it went through. */
  readonly saysLimit?: boolean;
  /** Says whether there is more, or how many there are. */
  readonly says?: 'hasMore' | 'totalResults' | 'nothing';
}

/** A server with 120 records, and what it was asked. */
function serve({ most = 500, hides = 0, saysLimit = false, says = 'hasMore' }: Manners) {
  const places = Array.from({ length: 120 }, (_, place) => ({ Key: place }));
  const asked: string[] = [];
  const ask = async (offset: number, wanted: number) => {
    asked.push(`${offset}+${wanted}`);
    const limit = Math.min(wanted, most);
    // Filtering comes after the cut, so an answer can be short although its places were all
    // passed: with `hides` 10, places 0 to 49 give 45 items.
    const items = places.slice(offset, offset + limit).filter(({ Key }) => !hides || Key % hides > 0);
    const more = { hasMore: offset + limit < places.length, totalResults: places.length, nothing: undefined };
    const part = toListPart(
      { items, ...(saysLimit && { limit }), ...(says !== 'nothing' && { [says]: more[says] }) },
      offset,
    );
    if (!part) throw new Error('It lists nothing');
    return part;
  };
  return { asked, ask, visible: places.filter(({ Key }) => !hides || Key % hides > 0).length };
}

// The numbers are requests per stretch, from 0, 50 and 100. With `most` 25 and `hides` 10, the
// first stretch asks 0+50, 22+28 and 45+5, because each step is the longest answer so far: 22,
// then 23 items.
test.for<[string, Manners, requests: readonly number[]]>([
  ['gives what it is asked for', {}, [1, 1, 1]],
  ['gives less at a time', { most: 25 }, [2, 2, 1]],
  ['gives less at a time, and says only how many there are', { most: 25, says: 'totalResults' }, [2, 2, 1]],
  ['gives less at a time, and says nothing', { most: 25, says: 'nothing' }, [2, 2, 2]],
  ['leaves out records', { hides: 10, saysLimit: true }, [2, 2, 1]],
  ['gives less, and leaves out records', { most: 25, hides: 10 }, [3, 3, 1]],
  ['gives less, leaves out records, and says how far it went', { most: 25, hides: 10, saysLimit: true }, [2, 2, 1]],
  ['leaves out nearly all records', { hides: 1 }, [1, 1, 1]],
])('nothing is skipped, and nothing comes twice, where the server %s', async ([, manners, requests]) => {
  const { ask, asked, visible } = serve(manners);
  const found: unknown[] = [];
  const counts: number[] = [];
  for (const offset of [0, 50, 100]) {
    const before = asked.length;
    const { items, hasMore } = await readStretch(ask, offset, 50, ({ Key }) => Key);
    found.push(...items.map(({ Key }) => Key));
    counts.push(asked.length - before);
    expect(hasMore).toBe(offset < 100);
  }
  // A skipped record makes the set too small, and a repeated one makes the list longer than the
  // set.
  expect([new Set(found).size, found.length]).toEqual([visible, visible]);
  expect(counts).toEqual(requests);
});

test('what stands in the place of a record is left out, also among child items', () => {
  const Note = { items: [null, { NoteId: 1 }] };
  // The count stays 3 though one record is left, since `readStretch` uses it to move on.
  const part = toListPart({ items: [null, { Key: 1, Note }, 'gap'], hasMore: 'true' }, 0);
  expect(part).toMatchObject({ items: [{ Key: 1, Note: { items: [{ NoteId: 1 }] } }], count: 3, hasMore: true });
});
