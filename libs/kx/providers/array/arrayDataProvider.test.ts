/*
 * Checks that the events and pages of an array provider let consumers keep up with a changing
 * array. The tests edit an observable array, partly through random batches, and let a listener
 * rebuild the result from events alone, then compare it with the array itself. One test also
 * changes the rows between the pages of an open iteration. The tests at the end cover generated
 * keys, lazy filtering and plain arrays.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import type { MutationDetail } from 'kxs/kxdataprovider';
import { batch, type ObservableArray, observableArray } from 'kxs/kxobservable';
import { describe, expect, it } from 'vitest';
import { randomFrom } from '../../testing/random.testing.ts';

interface Row {
  readonly id: number;
  readonly version: number;
}

const rowsOf = (...ids: readonly number[]): Row[] => ids.map((id) => ({ id, version: 0 }));

/** Removes, moves, replaces and adds some rows in one batch. */
function changeAtRandom(rows: ObservableArray<Row>, random: (below: number) => number, newId: number): void {
  // Without the batch, taking a row out and putting it back would reach the provider as two
  // changes instead of one move.
  batch(() => {
    for (let count = 1 + random(3); count > 0; count--) {
      const [removedRow] = random(2) ? rows.splice(random(rows.value.length), 1) : [];
      // Ids stay unique because count differs within a call and the callers raise newId by 10 each
      // time: step 1 can only create ids from 11 on.
      const [newRow] = rowsOf(newId + count);
      // A removed row returns as a copy, perhaps with a higher version, or gives way to a new row.
      // If nothing was removed, the new row is a plain addition. If the insertion below is
      // skipped, a plain removal remains.
      const row = removedRow && random(3) ? { ...removedRow, version: removedRow.version + random(2) } : newRow;
      if (row && random(3)) rows.splice(random(rows.value.length + 1), 0, row);
    }
  });
}

/** Keeps a copy of the rows that is only updated by events. */
class Follower {
  copiedRows: readonly Row[];
  readonly details: MutationDetail[] = [];
  refreshes = 0;

  constructor(
    readonly rows: ObservableArray<Row>,
    keyAttributes: string | undefined = 'id',
  ) {
    this.copiedRows = rows.value;
    const provider = new ArrayDataProvider(rows, { keyAttributes });
    provider.addEventListener('mutate', ({ detail }) => {
      if (!detail) throw new Error('An event without a detail');
      this.details.push(detail);
      const newRows = [...this.copiedRows];
      const { remove, add, update } = detail;
      // Indexes of removed rows refer to the old list, so the highest goes first. For [1, 2, 3]
      // and indexes [0, 2], removing index 0 first would shift row 3 to index 1, and index 2 would
      // miss it.
      for (const index of remove?.indexes?.toReversed() ?? []) newRows.splice(index, 1);
      // Indexes of added rows refer to the new list. In ascending order, everything before an
      // index is already in place when its row is inserted.
      for (const [at, index] of (add?.indexes ?? []).entries()) newRows.splice(index, 0, add?.data?.[at] as Row);
      // Updates come last, because their indexes count the added rows and no longer count the
      // removed ones.
      for (const [at, index] of (update?.indexes ?? []).entries()) newRows[index] = update?.data?.[at] as Row;
      this.copiedRows = newRows;
    });
    provider.addEventListener('refresh', () => {
      this.refreshes++;
      this.copiedRows = rows.value;
    });
  }
}

describe('changes of an observable array', () => {
  // Here, before holds the key of the row that follows each added row in the new list, or null at
  // the end. In the last case, rows 1 and 2 keep their relative order, so only row 3 is reported,
  // as removed from index 2 and added at index 0.
  it.each([
    { name: 'added', after: [1, 5, 6, 2, 3], detail: { add: { keys: [5, 6], indexes: [1, 2], before: [6, 2] } } },
    { name: 'added at the end', after: [1, 2, 3, 4], detail: { add: { keys: [4], indexes: [3], before: [null] } } },
    { name: 'removed', after: [2], detail: { remove: { keys: [1, 3], indexes: [0, 2] } } },
    {
      name: 'moved',
      after: [3, 1, 2],
      detail: { remove: { keys: [3], indexes: [2] }, add: { keys: [3], indexes: [0], before: [1] } },
    },
  ])('are reported as one event: $name', ({ after, detail }) => {
    const [one, two, three] = rowsOf(1, 2, 3) as [Row, Row, Row];
    const rows = observableArray([one, two, three]);
    const follower = new Follower(rows);
    // Ids 1 to 3 reuse the original row objects. Copies would count as changed rows and add an
    // update to the event.
    rows.value = after.map((id) => [one, two, three][id - 1] ?? { id, version: 0 });
    const expected = Object.entries(detail).map(([part, { keys, indexes, ...add }]) => [
      part,
      {
        keys: new Set(keys),
        data: keys.map((id) => ({ id, version: 0 })),
        metadata: keys.map((key) => ({ key })),
        indexes,
        ...('before' in add && { addBeforeKeys: add.before }),
      },
    ]);
    expect(follower.details).toEqual([Object.fromEntries(expected)]);
  });

  it('cause an update if rows are replaced, and a refresh if no row remains', () => {
    const rows = observableArray(rowsOf(1, 2, 3));
    const follower = new Follower(rows);
    // A new array with the same row objects contains no change, so neither event is expected.
    rows.value = [...rows.value];
    expect([follower.details.length, follower.refreshes]).toEqual([0, 0]);
    // Rows are compared by identity, not by content. All three are copies, so all three are
    // reported, though only row 2 has a new version.
    rows.value = rows.value.map((row) => ({ ...row, version: row.id === 2 ? 1 : 0 }));
    expect(follower.details.map(({ update }) => [...(update?.keys ?? [])])).toEqual([[1, 2, 3]]);
    // Three refreshes follow: no key is shared with the previous rows, then the same array is
    // announced as changed, then the last rows disappear.
    rows.value = rowsOf(7, 8);
    rows.changed();
    rows.value = [];
    expect([follower.details.length, follower.refreshes]).toEqual([1, 3]);
  });

  it('keep the copies of all listeners up to date', () => {
    const random = randomFrom(7);
    for (const keyAttributes of ['id', undefined]) {
      const rows = observableArray(rowsOf(0, 1, 2, 3, 4));
      const follower = new Follower(rows, keyAttributes);
      for (let step = 1; step < 500; step++) {
        changeAtRandom(rows, random, 10 * step);
        expect(follower.copiedRows, `step ${step}`).toEqual(rows.value);
      }
      // A refresh copies the whole array, so a provider that did nothing but refresh would pass
      // the comparison above. This limit makes sure that the mutate events are tested too.
      expect(follower.refreshes).toBeLessThan(100);
    }
  });

  it('let consumers continue reading without missing or repeating a row', async () => {
    for (let round = 0; round < 200; round++) {
      const random = randomFrom(round);
      const rows = observableArray(rowsOf(0, 1, 2, 3, 4, 5, 6, 7, 8, 9));
      const provider = new ArrayDataProvider(rows, { keyAttributes: 'id' });
      let readKeys: unknown[] = [];
      let isOver = false;
      provider.addEventListener('mutate', ({ detail }) => {
        readKeys = readKeys.filter((key) => !detail?.remove?.keys.has(key));
        const added = [...(detail?.add?.keys ?? [])];
        // Goes backwards because an added row may stand before another added row. If 5 and 6 are
        // inserted before 2, then 6 must be in the list before 5 can be placed in front of it.
        for (const [at, key] of [...added.entries()].toReversed()) {
          const before = detail?.add?.addBeforeKeys?.[at];
          // A row added at the end counts as read only after the last page. Before that, the
          // iterator still has to return it, as it does any row whose successor hasn't been read.
          if (before === null && isOver) readKeys.push(key);
          else if (readKeys.includes(before)) readKeys.splice(readKeys.indexOf(before), 0, key);
        }
      });
      provider.addEventListener('refresh', () => readKeys.push('unexpected refresh'));
      const iterator = provider.fetchFirst({ size: 3 })[Symbol.asyncIterator]();
      for (let newId = 10; !isOver; newId += 10) {
        const { value, done } = await iterator.next();
        // The last page has rows and done set at once, so its rows must be taken before the loop
        // ends. A for await loop would drop them.
        readKeys.push(...value.metadata.map(({ key }) => key));
        isOver = done;
        changeAtRandom(rows, random, newId);
      }
      expect(readKeys, `round ${round}`).toEqual(rows.value.map(({ id }) => id));
    }
  });

  it('are only observed while there are listeners', () => {
    const rows = observableArray(rowsOf(1));
    const provider = new ArrayDataProvider(rows);
    const listener = () => {};
    provider.addEventListener('mutate', listener);
    provider.addEventListener('refresh', listener);
    provider.removeEventListener('mutate', listener);
    // One remaining listener, of either event type, is enough to keep the array observed.
    expect(rows.isFollowed).toBe(true);
    provider.removeEventListener('refresh', listener);
    expect(rows.isFollowed).toBe(false);
  });
});

it('rows without a key field keep their key when they move, even if they are equal', async () => {
  const rows = observableArray(['a', 'b', 'b']);
  const provider = new ArrayDataProvider(rows);
  const fetchKeys = async () =>
    (await provider.fetchByOffset({ offset: 0 })).results.map(({ metadata }) => metadata.key);
  // This fetch also numbers the rows. There is no listener, so the provider reads the array only
  // when asked, and would otherwise first see the changed rows.
  expect(await fetchKeys()).toEqual([0, 1, 2]);
  rows.value = ['c', 'b', 'a', 'b'];
  expect(await fetchKeys()).toEqual([3, 1, 0, 2]);
});

it('stops filtering when it has found enough rows', async () => {
  const testedRows: unknown[] = [];
  const filter = (row: unknown) => {
    // Every second tested row passes, so the expected ids also show that no row is tested twice: a
    // repeated test would shift the pattern.
    testedRows.push(row);
    return testedRows.length % 2 === 0;
  };
  const rows = rowsOf(...Array.from({ length: 1000 }, (_, id) => id));
  const provider = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const pages = provider.fetchFirst({ size: 3, filterCriterion: { filter } })[Symbol.asyncIterator]();
  expect(await pages.next()).toMatchObject({ done: false, value: { data: rowsOf(1, 3, 5) } });
  expect(await pages.next()).toMatchObject({ done: false, value: { data: rowsOf(7, 9, 11) } });
  // Each page looks for one match beyond its end to determine done. After two pages that makes 7
  // matches, found in the first 14 rows.
  expect(testedRows.length).toBeLessThan(20);
});

it('continues with the original rows when a plain array is changed in place', async () => {
  const rows = rowsOf(...Array.from({ length: 400 }, (_, id) => id));
  const provider = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const pages = provider.fetchFirst({ size: 200 })[Symbol.asyncIterator]();
  await pages.next();
  // Leaves 150 rows in the array, but it's still the same array object, so the provider keeps its
  // table and the second page ends with row 399.
  rows.splice(100, 250);
  const { value, done } = await pages.next();
  expect([value.metadata[0], value.metadata.at(-1), done]).toEqual([{ key: 200 }, { key: 399 }, true]);
});
