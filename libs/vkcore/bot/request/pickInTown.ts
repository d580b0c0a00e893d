import { foldText } from 'platform';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { textsOf } from '../language/entities.ts';
import type { Role } from './chooseRecord.ts';

/**
 * Removes records that aren't in the town that the user says. In "a demo with Siobhán Hayes in Dingle", that can also
 * be the place, so the person can be from elsewhere.
 */
export function pickInTown(page: CollectionOfRows, { method, values }: BotQueryRequest, role: Role): void {
  const [town] = method === 'UPDATE' ? [] : textsOf(values, BotEntity.CITY_ENTITY);
  if (town === undefined) return;
  const rows = page.rows.filter((row) => foldText(String(row.get('City'))) === foldText(town));
  if (rows.length > 0 || role === 'subject') Object.assign(page, { rows, hasMore: false });
}
