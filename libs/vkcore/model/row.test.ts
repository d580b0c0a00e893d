/*
 * Checks how a row tracks edits to a record and its child collections, and which changes it
 * derives by comparing the current values with the latest snapshot. Most tests build a row from a
 * sample deal, edit it through the row's methods or directly in its live values, and compare the
 * resulting change tree. Others cover merging fetched pages, sorting, copying between rows, and
 * the title, ETag and unique key. The logger's error method is replaced by a silent spy before
 * each test, and real timers and mocks are restored afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { useCore } from '../definition/server.testing.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { createFaultMarker } from '../util/faultMarker.ts';
import type { RecordValues } from '../util/values.ts';
import { sampleShape } from './library.testing.ts';
import { Row } from './row.ts';

const shape = sampleShape();
/**
 * Derives `count` from the items, so that both agree at the start and a test can tell whether the
 * row keeps them in step.
 */
const notes = (...items: RecordValues[]) => ({ items, count: items.length, hasMore: false, limit: 25, offset: 0 });

/** Returns a deal as the server sends it. Each test needs its own, since rows are edited in place. */
const deal = () => ({
  DealId: 7,
  Name: 'Pumps',
  Amount: 100,
  Terms: { days: 30 },
  Note: notes(
    { NoteId: 1, Text: 'First', Reply: notes({ ReplyId: 11, Text: 'Yes' }) },
    { NoteId: 2, Text: 'Second' },
    { NoteId: 3, Text: 'Third' },
  ),
  Visit: notes({ VisitId: 4 }),
});

useCore();

beforeEach(() => {
  // `mergeChildren` catches its errors and only logs them. With the log silenced, such a failure
  // shows up only in the assertions on the row's values.
  vi.spyOn(VKCoreLogger.getLogger(), 'error').mockImplementation(() => undefined);
});

afterEach(() => {
  // Needed because the first test stops the clock, which would otherwise stay fake for the tests
  // after it.
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test('reports all changes to a record, so that a fresh copy can be brought to the same state', () => {
  // With the clock stopped, both new notes get the same timestamp. The second one therefore needs
  // the suffix, which starts at 2, to have a key of its own.
  vi.useFakeTimers({ now: 1_790_000_000_000 });
  const row = new Row(shape, deal());
  row.put('Name', 'Pumps and pipes');
  row.put('Region', 'North');
  // Deletes from the live object that the row returns, so the row itself lacks the field
  // afterwards and reports it as deleted.
  delete row.getCurrentValues().Amount;
  const first = row.getChildRow('Note', row.addNewChildRow('Note'));
  const second = row.getChildRow('Note', row.addNewChildRow('Note'));
  // Index 2 is note 3 here. The order matters: removing index 1 first would shift the items, and
  // index 2 would then be the first new note.
  Object.assign(row.getChildRow('Note', 2) ?? {}, { Text: 'Changed' });
  row.removeChildRow('Note', 1);

  expect([first?.NoteId, second?.NoteId]).toEqual(['local_1790000000000_key', 'local_1790000000000_2_key']);
  const changes = row.getChanges();
  expect(changes).toEqual({
    Name: { change: 'updated', value: 'Pumps and pipes' },
    Region: { change: 'created', value: 'North' },
    Amount: { change: 'deleted' },
    Note: {
      type: 'child',
      children: [
        { type: 'deleted', primaryKey: 2 },
        { type: 'updated', primaryKey: 3, changes: { Text: { change: 'updated', value: 'Changed' } } },
        ...[first, second].map((item) => ({
          type: 'created',
          primaryKey: item?.NoteId,
          changes: {
            NoteId: { change: 'created', value: item?.NoteId },
            Text: { change: 'created', value: 'Empty' },
          },
        })),
      ],
    },
  });
  // `Region` and the two new notes are absent, since the snapshot has no earlier value for them.
  // Note 1 is absent because it wasn't changed.
  expect(row.calculateOriginalPayloadValuesForChanges(changes)).toEqual({
    Name: 'Pumps',
    Amount: 100,
    Note: { items: [deal().Note.items[1], deal().Note.items[2]] },
  });

  const copy = new Row(shape, deal());
  // The round trip through JSON shows that the change tree holds nothing that is lost when it's
  // stored as text.
  copy.applyChanges(JSON.parse(JSON.stringify(changes)));
  // Puts the items in a set, because `toEqual` compares sets without regard to order. The
  // collection's other values, such as `count`, must still match.
  const ignoreItemOrder = (values: RecordValues) => ({
    ...values,
    Note: { ...(values.Note as object), items: new Set((values.Note as { items: unknown[] }).items) },
  });
  expect(ignoreItemOrder(copy.getCurrentValues())).toEqual(ignoreItemOrder(row.getCurrentValues()));
  expect(copy.getChanges()).toEqual({ ...changes, Note: { type: 'child', children: expect.anything() } });
});

test('adds defaults and a conflict ID to a new record, reports them as created, and keeps given values', () => {
  // The constructor takes the snapshot before it adds the defaults. That is why `Amount` and
  // `ConflictId` count as created, but the given `Name` and `Status` don't.
  const row = new Row(shape, { Name: 'Pumps', Status: 'WON' }, true);
  const { ConflictId } = row.getCurrentValues();
  expect(ConflictId).toMatch(/^[\w-]{20,}$/);
  expect(row.getChanges()).toEqual({
    Amount: { change: 'created', value: 0 },
    ConflictId: { change: 'created', value: ConflictId },
  });
  // Spreads the values, so that the second row has its own object. The conflict ID must survive,
  // since it identifies repeated writes of the same record.
  const again = new Row(shape, { ...row.getCurrentValues() }, true);
  expect(again.getCurrentValues()).toEqual({ Name: 'Pumps', Status: 'WON', Amount: 0, ConflictId });
});

/**
 * Each `edit` changes the object that the row was built with. The expected changes are empty where
 * nothing has to be sent. Assigning the same `Terms` object is no change, but an equal copy is.
 */
const edits: readonly [what: string, edit: (values: ReturnType<typeof deal>) => unknown, changes: unknown][] = [
  ['nothing', () => undefined, {}],
  ['an object without changing it', (values) => Object.assign(values, { Terms: values.Terms }), {}],
  [
    'an object by replacing it with an equal copy',
    (values) => Object.assign(values, { Terms: { days: 30 } }),
    { Terms: { change: 'updated', value: { days: 30 } } },
  ],
  [
    'an item of a nested collection',
    (values) => Object.assign(values.Note.items[0]?.Reply as object, notes({ ReplyId: 11, Text: 'No' })),
    {
      Note: child({
        type: 'updated',
        primaryKey: 1,
        changes: {
          Reply: child({ type: 'updated', primaryKey: 11, changes: { Text: { change: 'updated', value: 'No' } } }),
        },
      }),
    },
  ],
  [
    'the metadata that the server sends with the record and its items',
    (values) =>
      Object.assign(values, {
        '@context': {},
        Note: notes(...values.Note.items.map((each) => ({ ...each, links: [] }))),
      }),
    {},
  ],
  ['a collection that does not support new items', (values) => Object.assign(values, { Tag: notes({ TagId: 1 }) }), {}],
  ['an unknown collection', (values) => Object.assign(values, { Other: notes({ Id: 1 }) }), {}],
  ["a record's own list of values", (values) => Object.assign(values, { RegionLOV: notes({ Id: 1 }) }), {}],
  ['a collection that is stored separately', (values) => Object.assign(values, { Note: createFaultMarker() }), {}],
];

/**
 * Has to stay a function declaration: the table above calls it while the module loads, which works
 * only because declarations are hoisted.
 */
function child(...children: unknown[]) {
  return { type: 'child', children };
}

test.for(edits)('reports the changes after editing %s', ([, edit, changes]) => {
  const values = deal();
  // The row keeps `values` itself as its current values and copies it only for the snapshot, so
  // the edit on the next line reaches the row.
  const row = new Row(shape, values);
  edit(values);
  expect(row.getChanges()).toEqual(changes);
});

test.for<[string, RecordValues, RecordValues]>([
  ['a search excerpt without a key', { Text: 'First' }, { Text: 'First' }],
  ['an item that was loaded later', { NoteId: 1, Text: 'First' }, { NoteId: 9, links: [], Text: 'Ninth' }],
])('an item from the server is never new: %s', ([, known, item]) => {
  const row = new Row(shape, { DealId: 7, Note: notes(known) });
  // Takes no snapshot, so the latest one still holds only the `known` item. The replaced item has
  // no counterpart there, yet must not be reported as created.
  row.replaceChild('Note', notes(item));
  row.addNewChildRow('Note');
  // `Object` returns the same change entry, but typed as `any`, which gives access to `children`
  // without narrowing the type.
  const created = Object(row.getChanges().Note).children.filter(({ type }: { type: string }) => type === 'created');
  expect(created).toEqual([expect.objectContaining({ primaryKey: expect.stringMatching(/^local_/) })]);
});

test('recognizes an item by its key, whether that is a number or a text', () => {
  const row = new Row(shape, deal());
  const changes = { Text: { change: 'updated', value: 'New' } } as const;
  // The key is the text '2', while the note has the number 2. The change must still reach that
  // note, which is at index 1.
  row.applyChanges({ Note: { type: 'child', children: [{ type: 'updated', primaryKey: '2', changes }] } });
  expect(row.getChildRow('Note', 1)?.Text).toBe('New');
  // Turns the key 1 into a text. The note must still be matched with its snapshot and count as
  // updated, not as one deleted and one created item.
  Object.assign(row.getChildRow('Note', 0) ?? {}, { NoteId: '1' });
  expect(row.getChanges().Note).toMatchObject({ children: [{ type: 'updated' }, { type: 'updated', primaryKey: 2 }] });
  // `mergeChildren` compares keys as text, so '3' is recognized as the existing note 3 and the
  // count stays at 3.
  row.mergeChildren('Note', notes({ NoteId: '3', Text: 'Third' }));
  expect(row.getChildRowCount('Note')).toBe(3);
});

test('rejects new items that the user may not create', () => {
  const row = new Row(shape, deal());
  // Adding the visit succeeds. The permission is only checked when the changes are calculated, so
  // the error comes from `getChanges`.
  row.addNewChildRow('Visit');
  const message = 'You don’t have permission to create this visit';
  expect(() => row.getChanges()).toThrow(expect.objectContaining({ errorCode: VKCoreErrorCode.FORBIDDEN, message }));
  expect(VKCoreLogger.getLogger().error).toHaveBeenCalledWith(message);
  expect(() => row.createNewChildRow('Tag')).toThrow('Child def not found: Tag');
});

test('keeps changes to a separately stored collection until the collection is restored', () => {
  const edited = new Row(shape, deal());
  edited.removeChildRow('Note', 0);
  // The marker overrides the notes of the deal, so this row has no items that the changes below
  // could be applied to.
  const row = new Row(shape, { ...deal(), Note: createFaultMarker() });
  expect(row.getChildNamesWithFaultMarker()).toEqual(['Note']);
  row.applyChanges(edited.getChanges());
  // Applied as a second step to show that later changes are added to the pending ones instead of
  // replacing them.
  row.applyChanges({ Note: { type: 'child', children: [{ type: 'deleted', primaryKey: 2 }] } });
  const changes = { Note: child({ type: 'deleted', primaryKey: 1 }, { type: 'deleted', primaryKey: 2 }) };
  expect(row.getChanges()).toEqual(changes);

  // Puts a real collection in place of the marker. From then on the two pending deletions are no
  // longer reported, only the note that is added next.
  row.replaceChild('Note', notes({ NoteId: 3 }));
  row.addNewChildRow('Note');
  expect(row.getChanges()).toEqual({ Note: child(expect.objectContaining({ type: 'created' })) });
});

test('adds a fetched page of children without reporting it as a change, and keeps earlier edits', () => {
  const row = new Row(shape, deal());
  row.put('Name', 'Pipes');
  row.removeChildRow('Note', 0);
  const before = row.getChanges();
  // Only note 5 is new. Note 3 is still in the row, and note 1 is in the snapshot although the
  // user removed it, so it must not come back.
  row.mergeChildren('Note', {
    items: [{ NoteId: 1 }, { NoteId: 3 }, { NoteId: 5 }],
    hasMore: true,
    offset: 25,
    limit: 9,
  });
  expect(row.get('Note')).toMatchObject({
    items: [{ NoteId: 2 }, { NoteId: 3 }, { NoteId: 5 }],
    count: 3,
    hasMore: true,
    offset: 25,
    limit: 9,
  });
  // Has no new items, so the collection keeps its offset of 25 instead of taking 99. A snapshot is
  // still added, which makes three: one from the constructor and one for each merge.
  row.mergeChildren('Note', { items: [{ NoteId: 5 }], offset: 99 });
  expect(row.get('Note')).toMatchObject({ count: 3, offset: 25 });
  expect(row.snapshots).toHaveLength(3);
  expect(row.getChanges()).toEqual(before);
  expect(row.getChildrenWithHasMore()).toEqual([{ childName: 'Note', childValue: row.get('Note') }]);
});

/**
 * A missing rank sorts first, and ranks compare as numbers, so 9 comes before 10. Equal ranks keep
 * their order, even when descending: 2 stays before 4. `Nothing`, which no item has, leaves the
 * order unchanged as the first criterion, but as a later one it still lets `Text` decide, with 'E'
 * before 'é'.
 */
const sorts: readonly [criteria: { attribute: string; direction?: string }[], ids: number[]][] = [
  [[{ attribute: 'Rank' }], [3, 2, 4, 1]],
  [[{ attribute: 'Rank', direction: 'descending' }], [1, 2, 4, 3]],
  [
    [{ attribute: 'Rank' }, { attribute: 'Nothing' }, { attribute: 'Text' }],
    [3, 4, 2, 1],
  ],
  [
    [{ attribute: 'Nothing' }, { attribute: 'Rank' }],
    [1, 2, 3, 4],
  ],
];

test.for(sorts)('sorts children by %j', ([criteria, ids]) => {
  const items = [
    { NoteId: 1, Rank: 10, Text: 'a' },
    { NoteId: 2, Rank: 9, Text: 'é' },
    { NoteId: 3, Rank: null, Text: 'b' },
    { NoteId: 4, Rank: 9, Text: 'E' },
  ];
  const row = new Row(shape, { Note: notes(...items) });
  row.sortChildList('Note', criteria);
  expect((row.get('Note') as typeof items & { items: typeof items }).items.map(({ NoteId }) => NoteId)).toEqual(ids);
});

test('copies the named attributes, and items that the other record does not have', () => {
  const target = new Row(shape, { DealId: 8, Name: 'Old', Note: notes({ NoteId: 20, Text: 'Second' }) });
  // `Note.Text` compares notes by their text. 'Second' exists in the target and is skipped, while
  // 'First' and 'Third' are added as new items. Only their text is copied, so they get local keys
  // instead of 1 and 3.
  Row.clone(new Row(shape, deal()), target, ['Name', 'Region', 'Note.Text']);
  expect(target.getCurrentValues()).toMatchObject({
    DealId: 8,
    Name: 'Pumps',
    Note: { items: [{ NoteId: 20 }, { Text: 'First' }, { Text: 'Third' }], count: 3 },
  });
  // The source has no `Region`, and the copy must not create the field with an undefined value.
  expect(target.getCurrentValues()).not.toHaveProperty('Region');
});

test('does not change a record when items that were copied from it are edited', () => {
  const source = new Row(shape, deal());
  const target = new Row(shape);
  Row.clone(source, target, ['Note']);
  // After this removal, index 0 is the former note 2. The two edits thus cover both the list of
  // items and an item itself, neither of which may be shared with the source.
  target.removeChildRow('Note', 0);
  Object.assign(target.getChildRow('Note', 0) ?? {}, { Text: 'Changed' });
  expect(source.getChanges()).toEqual({});
  expect(source.getCurrentValues()).toEqual(deal());
});

test('returns the title, ETag and unique key of a record', () => {
  const self = (changeIndicator: string) => ({ rel: 'self', properties: { changeIndicator } });
  // The empty `Name` is skipped, so the title comes from `Status`. Of the two self links, the last
  // one supplies the ETag.
  const row = new Row(shape, { ...deal(), Name: '', Status: 'OPEN', links: [self('a'), { rel: 'child' }, self('b')] });
  expect(row.getPrimaryDisplayAttributeName()).toBe('OPEN');
  expect(row.getEtag()).toBe('b');
  // An ETag in the context headers takes precedence over the links. The base ETag follows, because
  // the row has none set separately.
  row.put('@context', { headers: { ETag: 'c' } });
  expect([row.getEtag(), row.getBaseEtag()]).toEqual(['c', 'c']);
  // The key consists of the resource name and the primary key, so rows of the same deal share it
  // even if their shapes differ.
  expect(row.getUniqueKey()).toBe(new Row(sampleShape('DealMaster'), deal()).getUniqueKey());
  const unsaved = new Row(shape);
  // Without a primary key, the row generates an id on the first call and keeps it, so repeated
  // calls agree but two unsaved rows differ.
  expect(unsaved.getUniqueKey()).toBe(unsaved.getUniqueKey());
  expect(unsaved.getUniqueKey()).not.toBe(new Row(shape).getUniqueKey());
});
