import { foldText } from 'platform';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { textsOf } from '../language/entities.ts';
import type { Role } from './chooseRecord.ts';

/** Returns the town that the user says. In a change, it's a new value. */
export const getTown = ({ method, values }: BotQueryRequest): string | undefined =>
  method === 'UPDATE' ? undefined : textsOf(values, BotEntity.CITY_ENTITY)[0];

/**
 * Removes records that aren't in the town that the user says. In "a demo with Siobhán Hayes in Dingle", that can also
 * be the place, so the person can be from elsewhere.
 */
export function pickInTown(page: CollectionOfRows, request: BotQueryRequest, role: Role): void {
  const town = getTown(request);
  if (town === undefined) return;
  // Deals have no town, but many have one in their names: "Freezer retrofit, Mallow"
  const isThere = (row: Row) =>
    row.get('City') === undefined
      ? foldText(String(row.getPrimaryDisplayAttributeName())).includes(foldText(town))
      : foldText(String(row.get('City'))) === foldText(town);
  const rows = page.rows.filter(isThere);
  if (rows.length > 0 || role === 'subject') Object.assign(page, { rows, hasMore: false, totalResults: rows.length });
}
