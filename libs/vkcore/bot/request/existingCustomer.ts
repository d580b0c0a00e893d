import { foldText } from 'platform';
import type { Row } from '../../model/row.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { textsOf } from '../language/entities.ts';
import { isOf } from './currentCustomer.ts';
import { hasExactName } from './namedRecords.ts';
import { searchName } from './queries.ts';

/**
 * Returns the company or person that the CRM already has when the user creates one. A company in another town is another
 * one, and so is a person at another company.
 */
export async function findExisting(newRow: Row, { text, values }: BotQueryRequest): Promise<Row | undefined> {
  const resource = newRow._getResourceName();
  const company = newRow.get('AccountName');
  // "Add Lucia as a contact" means Lucia Ferreira if she works there.
  const isFirstName = resource === 'contacts' && !text?.includes(' ');
  if (!text || !['accounts', 'contacts'].includes(resource) || (isFirstName && !company)) return undefined;
  const [town] = textsOf(values, BotEntity.CITY_ENTITY);
  const isSame = (row: Row) =>
    resource === 'accounts'
      ? !town || foldText(String(row.get('City'))) === foldText(town)
      : !company || isOf(row, company);
  const { rows } = await searchName({ resource, words: text });
  return (isFirstName ? rows : rows.filter(hasExactName(text))).find(isSame);
}
