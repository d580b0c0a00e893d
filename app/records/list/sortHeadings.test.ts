/*
 * Checks the month headings of sample accounts, first with no sort selected and then sorted by a
 * date that the template lacks.
 */
import { expect, it, onTestFinished } from 'vitest';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { getTypeDefinition } from '../../layout/viewConstructor.ts';
import { ListSort } from './listSort.ts';
import { RecordCards } from './recordCards.ts';
import { showSortedMonths } from './sortHeadings.ts';

useOfflineApp();

it('writes the months of a date above the cards only if the list is sorted by it, and the cards do not show it', async () => {
  const template = { itemKey: { name: 'PartyId' } };
  const cards = new RecordCards({ stateId: 'list-1', objectName: 'accounts', template });
  const sort = new ListSort(await getTypeDefinition('accounts'), []);
  // In ascending order already, since a heading depends only on the card before it: the second
  // March date gets none, and null starts a group of its own.
  const dates = ['2026-03-02', '2026-03-30', '2026-04-01', null];
  const rows = dates.map((LastContactDate, PartyId) => sampleRecord('accounts', { PartyId, LastContactDate }));
  // Subscribes while there are no cards yet, so the headings depend on the updates that `show` and
  // `select` trigger.
  onTestFinished(showSortedMonths(cards, sort, template));
  cards.show(await Promise.all(rows));
  const headings = () => cards.items.value.map(({ bucketTitle }) => bucketTitle.value);
  expect(headings()).toEqual(['', '', '', '']);
  sort.select({ attribute: 'LastContactDate', direction: 'ascending' });
  expect(headings()).toEqual(['Last contact: March 2026', '', 'Last contact: April 2026', 'Last contact: none']);
});
