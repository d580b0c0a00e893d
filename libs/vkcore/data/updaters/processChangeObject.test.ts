import { expect, test } from 'vitest';
import { sampleShape } from '../../model/library.testing.ts';
import type { ChangeTree, ItemChange } from '../../util/changes.ts';
import type { RecordValues } from '../../util/values.ts';
import { ConflictSet } from './conflicts.ts';
import { processChangeObject } from './processChangeObject.ts';

const { typeDefinition: type } = sampleShape();

const updated = (value: unknown) => ({ change: 'updated', value }) as const;
const notes = (...items: readonly RecordValues[]) => ({ Note: { items, hasMore: false } });
const noteChange = (...children: readonly ItemChange[]): ChangeTree => ({ Note: { type: 'child', children } });
const edit = (text: string): ItemChange => ({ type: 'updated', primaryKey: 1, changes: { Text: updated(text) } });
const removal = { type: 'deleted', primaryKey: 1 } as const;
const addition: ItemChange = { type: 'created', primaryKey: 'local_1_key', changes: { Text: updated('New') } };
const twice: ChangeTree = { Name: { ...updated('C'), replaces: ['B'] } };
const removalAfterEdit: ItemChange = { ...removal, replaces: { Text: updated('Other') } };
const [old, other] = [notes({ NoteId: 1, Text: 'Old' }), notes({ NoteId: 1, Text: 'Other' })];

test.for<[string, ChangeTree, RecordValues, RecordValues, ChangeTree, RecordValues | null]>([
  ['nobody else changed it', { Name: updated('B') }, { Name: 'A' }, { Name: 'A' }, { Name: updated('B') }, null],
  ['the server has it already', { Name: updated('B') }, { Name: 'A' }, { Name: 'B' }, {}, null],
  ['somebody else changed it', { Name: updated('B') }, { Name: 'A' }, { Name: 'C' }, {}, { Name: 'C' }],
  [
    'somebody else changed another one',
    { Amount: updated(2) },
    { Name: 'A', Amount: 1 },
    { Name: 'C', Amount: '1' },
    { Amount: updated(2) },
    null,
  ],
  ['it has what the user wrote before', twice, { Name: 'A' }, { Name: 'B' }, twice, null],
  ['both cleared it', { Name: { change: 'deleted' } }, { Name: 'A' }, { Name: null }, {}, null],
  ['the server was not asked for it', { Name: updated('B') }, { Name: 'A' }, {}, { Name: updated('B') }, null],
  ['an item of the same text', noteChange(edit('New')), old, old, noteChange(edit('New')), null],
  [
    'an item that somebody else wrote',
    noteChange(edit('New')),
    old,
    other,
    {},
    { Note: [{ _id: '1', Text: 'Other' }] },
  ],
  ['an item that somebody deleted', noteChange(edit('New')), old, notes(), {}, { Note: [{ _id: '1', Text: null }] }],
  [
    'an item on a later page',
    noteChange(removal),
    old,
    { Note: { items: [], hasMore: true } },
    noteChange(removal),
    null,
  ],
  ['deleting an untouched item', noteChange(removal, addition), old, old, noteChange(removal, addition), null],
  ['deleting what the user wrote', noteChange(removalAfterEdit), old, other, noteChange(removalAfterEdit), null],
  ['deleting what the server tells less of', noteChange(removal), old, notes({ NoteId: 1 }), noteChange(removal), null],
  ['deleting what is gone', noteChange(removal), old, notes(), {}, null],
  ['deleting what somebody wrote', noteChange(removal), old, other, {}, { Note: [{ _id: '1', Text: 'Other' }] }],
])('a change is sent or not: %s', ([, changes, base, server, left, serverValues]) => {
  const conflicts = new ConflictSet('', '', changes);
  expect(processChangeObject(changes, { base, server }, type, conflicts)).toEqual(left);
  expect(conflicts.getServerValues()).toEqual(serverValues);
});
