import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { orElse } from '../../log/attempts.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { BotContextManager, refersTo } from '../context/contextManager.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotQueryParam } from '../contract/botQueryRequest.ts';
import { getImpliedParams } from '../language/params.ts';
import { hasWholeWord } from '../language/phrases.ts';
import { search } from './queries.ts';

/** A customer, as the type and key of their record. */
interface Customer {
  readonly type: string;
  readonly key: unknown;
}

/** Returns the contact and the account that a record is or belongs to. */
function findCustomers(row: Row): readonly Customer[] {
  const references = row.getDefinition().getTypeDefinition().getReferences();
  return ['contacts', 'accounts'].flatMap((type) => {
    const isOwn = row._getResourceName() === type;
    // The main contact of an account isn't the only one with deals.
    if (!isOwn && type === 'contacts' && row._getResourceName() === 'accounts') return [];
    const key = isOwn ? row.getPrimaryKeyValue() : row.get(references.get(type)?.sourceKey ?? '');
    return key ? [{ type, key }] : [];
  });
}

/** Whether two records belong to the same customer, or one refers to the other. */
export function areConnected(one: Row, other: Row): boolean {
  const keys = new Set(findCustomers(one).map(({ type, key }) => `${type} ${key}`));
  return refersTo(one, other) || findCustomers(other).some(({ type, key }) => keys.has(`${type} ${key}`));
}

/** Whether a record belongs to a colleague of the person in the conversation. */
export function isOfColleague(row: Row | undefined): boolean {
  const current = BotContextManager.getInstance().getContextRow();
  if (!row || current?._getResourceName() !== 'contacts') return false;
  const contact = findCustomers(row).find(({ type }) => type === 'contacts');
  return contact !== undefined && String(contact.key) !== String(current.getPrimaryKeyValue());
}

/**
 * Returns only those records that belong to the customer in the conversation. After "show Ballymore Creamery", "the freezer
 * retrofit" is theirs. Returns all if none does.
 */
export function preferCustomers(rows: readonly Row[]): readonly Row[] {
  const contexts = BotContextManager.getInstance();
  const current = contexts.isCurrent && contexts.isFresh ? contexts.getContextRow() : undefined;
  const own = current ? rows.filter((row) => row !== current && areConnected(row, current)) : [];
  return own.length > 0 ? own : rows;
}

/**
 * Returns the person whom the conversation has mentioned, as in "set up a call with Brendan" after the contacts of a company,
 * although others have the same name. Returns all of them if they are in the last list. Undefined if there are none.
 */
export function findMentioned(resource: string, name = ''): CollectionOfRows | undefined {
  const contexts = BotContextManager.getInstance();
  if (!contexts.isFresh || name.trim() === '') return undefined;
  const isNamed = (row: Row) =>
    row._getResourceName() === resource &&
    name.split(/\s+/).every((word) => hasWholeWord(row.getPrimaryDisplayAttributeName(), word));
  const shown = contexts.getContextRows().filter(isNamed);
  const listed = BotMultiRowContextHandler.getInstance().getContext()?.response.getRows()?.rows ?? [];
  const rows = shown.length > 0 ? shown : listed.filter(isNamed);
  return rows.length > 0 ? Object.assign(new CollectionOfRows(), { rows, querySuccessful: true }) : undefined;
}

/**
 * Returns the records that "the deal" can mean after a call with Gerard: his, or those of his company, and not the deal of
 * another customer from earlier in the conversation. Undefined if the conversation isn't about a customer who has any.
 */
export async function findRecordsOfCustomer(resource: string): Promise<CollectionOfRows | undefined> {
  const contexts = BotContextManager.getInstance();
  const current = contexts.isCurrent && contexts.isFresh ? contexts.getContextRow() : undefined;
  const earlier = contexts.getContextRow(resource);
  if (!current || current._getResourceName() === resource || (earlier && areConnected(earlier, current)))
    return undefined;
  return orElse('Failed to find the records of a customer: ', undefined, async () => {
    const references = (await MetadataProvider.getInstance()).findType(resource)?.getReferences();
    for (const { type, key } of findCustomers(current)) {
      const name = references?.get(type)?.sourceKey;
      if (!name) continue;
      const params = [new BotQueryParam(name, 'equals', key)];
      const found = await search({
        resource,
        params: [...params, ...(await getImpliedParams(resource, params, 'list'))],
      });
      if (found.rows.length === 0) continue;
      // After "show the credit limit task" and "who is Helen Power", "the task" can be either.
      const others = found.rows.filter((row) => row.getUniqueKey() !== earlier?.getUniqueKey());
      return earlier ? Object.assign(found.clone(), { rows: [earlier, ...others] }) : found;
    }
    return undefined;
  });
}
