/*
 * Checks which of a user's changes still go to the server, and what a user should be told before
 * deleting a record. Both tables pass plain records through the real functions, with one sample
 * type and a few small builders for note items. The first table checks two results together, the
 * changes to send and the server's values in conflict, because an empty set of changes can mean
 * either "already saved" or "in conflict". The second table checks only what is reported as
 * unknown.
 */
import { expect, test } from 'vitest';
import type { KnownStates } from '../../model/knownStates.ts';
import { sampleShape } from '../../model/library.testing.ts';
import type { ChangeTree, ItemChange } from '../../util/changes.ts';
import type { RecordValues } from '../../util/values.ts';
import { ConflictSet } from './conflicts.ts';
import { findUnknownValues, processChangeObject } from './processChangeObject.ts';

/**
 * The expectations rest on this type having an editable Name and a Note collection whose items are
 * keyed by NoteId.
 */
const { typeDefinition: type } = sampleShape();

const updated = (value: unknown) => ({ change: 'updated', value }) as const;
/**
 * With `hasMore: false` the list is complete, so an item missing from it counts as deleted. The
 * case with a later page writes its list out with `hasMore: true` instead.
 */
const notes = (...items: readonly RecordValues[]) => ({ Note: { items, hasMore: false } });
const noteChange = (...children: readonly ItemChange[]): ChangeTree => ({ Note: { type: 'child', children } });
const edit = (text: string): ItemChange => ({ type: 'updated', primaryKey: 1, changes: { Text: updated(text) } });
const removal = { type: 'deleted', primaryKey: 1 } as const;
/**
 * A created item is passed on without being compared, so its local key needs no match on the
 * server.
 */
const addition: ItemChange = { type: 'created', primaryKey: 'local_1_key', changes: { Text: updated('New') } };
/**
 * Same key, different text. `other` on the server is another user's edit if only `old` is known,
 * but the user's own if the known states are `[old, other]`.
 */
const [old, other] = [notes({ NoteId: 1, Text: 'Old' }), notes({ NoteId: 1, Text: 'Other' })];

// Columns after the title: changes, known states, server record, changes to send, server values in
// conflict. Known states run from the loaded record to the user's later writes. That order
// matters: a server value of "B-C" matches "B c" as a later state, but is a conflict when "B c" is
// the first one.
test.for<[string, ChangeTree, RecordValues | KnownStates, RecordValues, ChangeTree, RecordValues | null]>([
  [
    'nobody else has changed the value',
    { Name: updated('B') },
    { Name: 'A' },
    { Name: 'A' },
    { Name: updated('B') },
    null,
  ],
  ['the server already has the value', { Name: updated('B') }, { Name: 'A' }, { Name: 'B' }, {}, null],
  ['another user has changed the value', { Name: updated('B') }, { Name: 'A' }, { Name: 'C' }, {}, { Name: 'C' }],
  [
    'another user has changed another value',
    { Amount: updated(2) },
    { Name: 'A', Amount: 1 },
    { Name: 'C', Amount: '1' },
    { Amount: updated(2) },
    null,
  ],
  [
    'the server has an earlier value of the same user, which it has reformatted',
    { Name: updated('D') },
    [{ Name: 'A' }, { Name: 'B c' }],
    { Name: 'B-C' },
    { Name: updated('D') },
    null,
  ],
  [
    'the server has reformatted the value in an unanswered attempt',
    { Name: updated('B c') },
    [{ Name: 'A' }, { Name: 'B c' }],
    { Name: 'B-C' },
    {},
    null,
  ],
  [
    'another user has only changed the punctuation',
    { Name: updated('D') },
    { Name: 'B c' },
    { Name: 'B-C' },
    {},
    { Name: 'B-C' },
  ],
  ['both users have cleared the value', { Name: { change: 'deleted' } }, { Name: 'A' }, { Name: null }, {}, null],
  [
    "the server's answer doesn't include the attribute",
    { Name: updated('B') },
    { Name: 'A' },
    {},
    { Name: updated('B') },
    null,
  ],
  ['editing an unchanged item', noteChange(edit('New')), old, old, noteChange(edit('New')), null],
  [
    'editing an item that another user has changed',
    noteChange(edit('New')),
    old,
    other,
    {},
    { Note: [{ _id: '1', Text: 'Other' }] },
  ],
  [
    'editing an item that another user has deleted',
    noteChange(edit('New')),
    old,
    notes(),
    {},
    { Note: [{ _id: '1', Text: null }] },
  ],
  [
    'deleting an item on a later page',
    noteChange(removal),
    old,
    { Note: { items: [], hasMore: true } },
    noteChange(removal),
    null,
  ],
  ['deleting an unchanged item', noteChange(removal, addition), old, old, noteChange(removal, addition), null],
  ['deleting an item that the user has edited', noteChange(removal), [old, other], other, noteChange(removal), null],
  [
    'deleting an item of which the server returns fewer attributes',
    noteChange(removal),
    old,
    notes({ NoteId: 1 }),
    noteChange(removal),
    null,
  ],
  ['deleting an item that no longer exists', noteChange(removal), old, notes(), {}, null],
  [
    'deleting an item that another user has changed',
    noteChange(removal),
    old,
    other,
    {},
    { Note: [{ _id: '1', Text: 'Other' }] },
  ],
])('decides whether to send a change: %s', ([, changes, knownStates, server, changesToSend, serverValues]) => {
  // Each case needs its own set, because the call below fills it.
  const conflicts = new ConflictSet('', '', changes);
  // `flat()` turns a single record into a list of one state and leaves a list of states as it is.
  // Without finders for joint values or winners, each attribute is judged on its own.
  expect(processChangeObject(changes, { known: [knownStates].flat(), server }, type, conflicts)).toEqual(changesToSend);
  // Item keys become strings in a conflict set, hence `_id: '1'` here but `_id: 1` in the next
  // table.
  expect(conflicts.getServerValues()).toEqual(serverValues);
});

// Columns after the title: known states, server record, unknown values. A changed item lists only
// what differs, while an added one lists all its editable values, so NoteId appears beside `_id`.
test.for<[string, KnownStates, RecordValues, RecordValues]>([
  ['nothing has changed', [{ Name: 'A', ...old }], { Name: 'A', DealId: 1, ...old }, {}],
  [
    'the user has changed it',
    [
      { Name: 'A', ...old },
      { Name: 'B', ...other },
    ],
    { Name: 'B', ...other },
    {},
  ],
  ['another user has changed a field', [{ Name: 'A' }], { Name: 'B' }, { Name: 'B' }],
  [
    'another user has changed an item',
    [{ Name: 'A', ...old }],
    { Name: 'A', ...other },
    { Note: [{ _id: 1, Text: 'Other' }] },
  ],
  [
    'another user has added an item',
    [{ Name: 'A', ...notes() }],
    { Name: 'A', ...old },
    { Note: [{ _id: 1, NoteId: 1, Text: 'Old' }] },
  ],
])('finds what users deleting a record should know first: %s', ([, known, server, unknownValues]) => {
  expect(findUnknownValues({ known, server }, type)).toEqual(unknownValues);
});
