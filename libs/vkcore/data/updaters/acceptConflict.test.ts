/*
 * Checks how a user settles a conflict with another user's change: overwrite the server's value or
 * keep it. The table-driven test sends the same changes twice through `processChangeObject`, first
 * knowing only the state the user saw, then also the server values that `acceptConflict` has
 * converted to a known state. `removeConflicts` covers the other choice, and a separate test pins
 * down how it treats items with several changed values.
 */
import { expect, test } from 'vitest';
import type { KnownStates } from '../../model/knownStates.ts';
import { sampleShape } from '../../model/library.testing.ts';
import type { ChangeTree } from '../../util/changes.ts';
import type { RecordValues } from '../../util/values.ts';
import { acceptConflict, removeConflicts } from './acceptConflict.ts';
import { ConflictSet } from './conflicts.ts';
import { processChangeObject } from './processChangeObject.ts';

const { typeDefinition: type } = sampleShape();
const updated = (value: unknown) => ({ change: 'updated', value }) as const;
const notes = (Text: string) => ({ Note: { items: [{ NoteId: 1, Text }], hasMore: false } });

// Each row holds a label, the user's changes, the record as the user last saw it, and the record
// as it is on the server now.
test.for<[string, ChangeTree, RecordValues, RecordValues]>([
  ['an attribute', { Name: updated('Mine') }, { Name: 'Old' }, { Name: 'Theirs' }],
  [
    'an item',
    { Note: { type: 'child', children: [{ type: 'updated', primaryKey: 1, changes: { Text: updated('Mine') } }] } },
    notes('Old'),
    notes('Theirs'),
  ],
  [
    'an item whose creation was never confirmed',
    { Note: { type: 'child', children: [{ type: 'updated', primaryKey: 1, changes: { Text: updated('Mine') } }] } },
    { Note: { items: [] } },
    notes('Theirs'),
  ],
  [
    'a deleted item',
    { Note: { type: 'child', children: [{ type: 'updated', primaryKey: 1, changes: { Text: updated('Mine') } }] } },
    notes('Old'),
    { Note: { items: [], hasMore: false } },
  ],
  [
    'the deletion of a changed item',
    { Note: { type: 'child', children: [{ type: 'deleted', primaryKey: 1 }] } },
    notes('Old'),
    notes('Theirs'),
  ],
])(
  "users can overwrite another user's value after seeing the conflict, or keep it: %s",
  ([, changes, seen, server]) => {
    // Each call needs a new `ConflictSet`, or conflicts from the first attempt would still show up
    // in the second.
    const send = (known: KnownStates) => {
      const conflicts = new ConflictSet('', '', changes);
      // The order in this array matters: `processChangeObject` records the conflicts that
      // `getServerValues` then reads.
      return [processChangeObject(changes, { known, server }, type, conflicts), conflicts.getServerValues()] as const;
    };
    const [changesToSend, serverValues] = send([seen]);
    // `expect.anything()` rejects null, so this proves that a conflict was found and not just that
    // nothing was sent.
    expect([changesToSend, serverValues]).toEqual([{}, expect.anything()]);
    expect(send([seen, acceptConflict(serverValues ?? {}, type)])).toEqual([changes, null]);
    // `Code` is in none of the server values, so it must survive while the disputed change is
    // dropped.
    const others = { Code: updated('Mine') };
    expect(removeConflicts({ ...changes, ...others }, serverValues ?? {}, type)).toEqual(others);
  },
);

test("keeping another user's value discards all changes to the same item, but not to other items", () => {
  const item = (primaryKey: number) =>
    ({ type: 'updated', primaryKey, changes: { Quantity: updated(3), Total: updated(30) } }) as const;
  const changesTo = (...children: readonly ReturnType<typeof item>[]) => ({
    Product: { type: 'child', children: [...children] } as const,
  });
  // Only `Total` of item 1 is disputed (30 against 20), yet its `Quantity` of 3 goes too. Item 2
  // matches no `_id` and keeps both changes.
  expect(removeConflicts(changesTo(item(1), item(2)), { Product: [{ _id: 1, Total: 20 }] }, type)).toEqual(
    changesTo(item(2)),
  );
});
