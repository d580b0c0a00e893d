/*
 * Checks how a save merges into an outdated copy of the same deal in a chat message: saved values
 * replace the untouched fields, while the user's unsaved change stays pending.
 */
import { expect, test } from 'vitest';
import { useCore } from '../../definition/server.testing.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { sampleShape } from '../../model/library.testing.ts';
import { Row } from '../../model/row.ts';
import { BotMessage } from '../store/botMessage.ts';
import { updateInChat } from './savedRecords.ts';

useCore();

/**
 * Both rows share DealId 1 but are separate objects, so `updateInChat` treats one as an outdated
 * copy of the other.
 */
const deal = (etag: string, values: object) =>
  new Row(sampleShape(), { DealId: 1, '@context': { headers: { ETag: etag } }, ...values });

// The user hasn't seen another user's value. Saving their change must still cause a conflict, so its base stays the old
// revision.
test.for([
  ["another user's value", 'Theirs', 'old'],
  ['the same value', 'Seen', 'new'],
])('bases an unsaved change in the chat on the right revision when another save contains %s', ([, Name, base]) => {
  const current = deal('old', { Name: 'Seen', Status: 'OPEN' });
  current.put('Name', 'Mine');
  const rows = Object.assign(new CollectionOfRows(), { rows: [current] });
  updateInChat(deal('new', { Name, Status: 'WON' }), undefined, [Object.assign(new BotMessage(), { rows })]);
  // Status has no unsaved change, so it becomes WON in both cases. Name is compared with the
  // snapshot's 'Seen', not with 'Mine': 'Theirs' differs and keeps 'old', an equal 'Seen' lets the
  // base move to 'new'.
  expect([current.get('Name'), current.get('Status'), current.getBaseEtag()]).toEqual(['Mine', 'WON', base]);
  expect(current.getChanges()).toEqual({ Name: { change: 'updated', value: 'Mine' } });
});
