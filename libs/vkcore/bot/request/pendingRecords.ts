import { Constants } from '../../constants/index.ts';
import { deliverPage } from '../../data/manager/pageDelivery.ts';
import { describeList } from '../../data/manager/requestedList.ts';
import { getShapedDefinition } from '../../data/manager/shapeLookup.ts';
import { sortItems } from '../../model/childSort.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import type { SortEntry } from '../../search/query/criteria.ts';
import { type PageQuery, searchPage } from '../../search/service/listPages.ts';
import { hasWordStart } from '../language/phrases.ts';
import { textOf } from './rows.ts';

/** Inserts a record where the sort order wants it. "My next appointment" is the first one of the list. */
function insert(rows: Row[], added: Row, sort: readonly SortEntry[]): void {
  const { attributes } = added.getDefinition().getTypeDefinition();
  const comesLater = ({ currentValues }: Row) => {
    const pair = [currentValues, added.currentValues];
    sortItems(pair, sort, attributes);
    return pair[0] !== currentValues;
  };
  const index = rows.findIndex(comesLater);
  rows.splice(index < 0 ? rows.length : index, 0, added);
}

/**
 * Searches records, and includes the user's changes that the server doesn't know yet. "What's due tomorrow" would otherwise
 * omit the task that the user has just saved with a poor connection.
 */
export async function searchWithPendingWrites(query: PageQuery): Promise<CollectionOfRows> {
  const { resource, keywords = '' } = query;
  const shape = await getShapedDefinition(resource, Constants.LIST_VIEW);
  const answer = await searchPage(query);
  const { totalResults, sort } = answer;
  const found = new Set(answer.rows.map((row) => row.getUniqueKey()));
  const list = describeList({ ...query, shape });
  const page = await deliverPage({ read: () => Promise.resolve(answer), list });
  const rows = page.rows.filter((row) => found.has(row.getUniqueKey()));
  const words = keywords.split(/\s+/).filter(Boolean);
  for (const added of page.rows) {
    const isMatch = !found.has(added.getUniqueKey()) && words.every((word) => hasWordStart(textOf(added), word));
    if (isMatch) insert(rows, added, Array.isArray(sort) ? sort : []);
  }
  page.setRows(rows);
  if (typeof totalResults === 'number') page.setTotalResults(totalResults + rows.length - found.size);
  return page;
}
