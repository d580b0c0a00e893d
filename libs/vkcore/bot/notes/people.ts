import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { isObject } from '../../runtime/isObject.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { isSameKey } from '../../util/keys.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { BotQueryParam } from '../contract/botQueryRequest.ts';
import type { IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { constructBotEntities, getSystemEntityOS, matchesOf } from '../language/entities.ts';
import { fetchDetailByPrimaryKey, search } from '../request/queries.ts';
import { calculateContextQuery } from '../request/related.ts';

/** A person named in a sentence. */
export interface NamedPerson {
  readonly row: Row;
  readonly originalText: string;
}

/** A name that doesn't match any record, or matches several. */
export interface UnresolvedName {
  readonly contactName: string;
  readonly contactId?: unknown;
  readonly originalText?: string;
}

/** The people in the current note. They're cleared for each note. */
export class NotePeople {
  contacts: NamedPerson[] = [];
  colleagues: NamedPerson[] = [];
  names: UnresolvedName[] = [];
  /** Keys of the contacts that an earlier activity of the note already has. */
  attached = new Set<unknown>();

  static getInstance(): NotePeople {
    return Runtime.current.getOfUser(NotePeople);
  }

  clear(): void {
    this.contacts = [];
    this.colleagues = [];
    this.names = [];
    this.attached.clear();
  }
}

const wordsOf = (name: string) => name.trim().toLowerCase().split(/\s+/).filter(Boolean);

/** Adds a name, unless it's already known. "John Smith" replaces an earlier "John". */
export function checkAndUpdateAllContacts(names: readonly UnresolvedName[], entry: UnresolvedName): UnresolvedName[] {
  const newName = entry.contactName.toLowerCase();
  const isKnown = names.some(({ contactName }) => {
    return contactName.toLowerCase() === newName || wordsOf(contactName).includes(newName);
  });
  const all = isKnown ? [...names] : [...names, entry];
  const firstNames = new Set(
    all.flatMap(({ contactName, contactId }) => {
      const [first, ...more] = wordsOf(contactName);
      return contactId === undefined && first && more.length > 0 ? [first] : [];
    }),
  );
  const isCovered = ({ contactName, contactId }: UnresolvedName) =>
    contactId === undefined && firstNames.has(contactName.trim().toLowerCase());
  return all.filter((name) => !isCovered(name));
}

const parentRow = () => BotContextManager.getInstance().parentContext?.response.getRows()?.rows[0];

/**
 * Attributes with the key of an account, opportunity or lead: in the record itself, and in records without a
 * relationship to it.
 */
const idFields: Readonly<Record<string, readonly [own: string, other: string]>> = {
  accounts: ['PartyId', 'AccountId'],
  opportunities: ['OptyId', 'OpportunityId'],
  leads: ['LeadId', 'LeadId'],
};

/** Returns the key of the account, opportunity or lead to which the note's record belongs. */
export function getContextAssociatedResourceObjectId(resource: string): unknown {
  const row = parentRow();
  const fields = idFields[resource];
  if (!row || !fields) return undefined;
  const relation = row.getDefinition().getTypeDefinition().getRelationships().get(resource);
  const isOwn = row._getResourceName() === resource;
  const field = relation?.type === 'm21' ? relation.sourceKey : fields[isOwn ? 0 : 1];
  return row.get(field) ?? undefined;
}

const matchAnyPerson = (ids: readonly unknown[]) => [new BotQueryParam('PartyId', 'in', ids.map(String).join(','))];

/** Returns conditions that find records related to the note's record. */
export async function getParentContextParams(resource: string): Promise<BotQueryParam[] | undefined> {
  const row = parentRow();
  if (!row) return undefined;
  const context = row._getResourceName();
  if (resource === 'contacts' && context === 'contacts') return matchAnyPerson([row.get('PartyId')]);
  const { params } = await calculateContextQuery(resource, context, row);
  return Object.entries(params).map(([id, value]) => new BotQueryParam(id, 'equals', value));
}

/** Returns conditions that find the people of the account to which the note's record belongs. */
export async function getAccountContextParams(): Promise<BotQueryParam[] | undefined> {
  const id = getContextAssociatedResourceObjectId('accounts');
  if (!id) return undefined;
  try {
    const account = (await fetchDetailByPrimaryKey('accounts', id))?.rows[0];
    const list = account?.get('AccountContact');
    const items: readonly unknown[] = isObject(list) && Array.isArray(list.items) ? list.items : [];
    const people = items.flatMap((item) => (isObject(item) && item.ContactPartyId ? [item.ContactPartyId] : []));
    return people.length > 0 ? matchAnyPerson(people) : [new BotQueryParam('AccountPartyId', 'equals', id)];
  } catch (error) {
    VKCoreLogger.getLogger().error('getAccountContextParams: ', error);
    return undefined;
  }
}

/** Filters search results. The first or last word of a name must match. Email addresses must be the same. */
export function getFilteredContactRows(rows: readonly Row[], field: string, name: string, isOfAccount = false): Row[] {
  const nameWords = wordsOf(name);
  const [first, last] = [nameWords[0], nameWords.at(-1)];
  const account = isOfAccount ? getContextAssociatedResourceObjectId('accounts') : undefined;
  return rows.filter((row) => {
    if (account !== undefined && !isSameKey(row.get('AccountPartyId'), account)) return false;
    const value = String(row.get(field) ?? '');
    if (field !== 'ContactName') return value.toLowerCase() === name.trim().toLowerCase();
    return wordsOf(value).some((word) => word === first || word === last);
  });
}

const findRows = async (resource: string, words: string, params: readonly BotQueryParam[] | undefined) =>
  // If the search fails, the note is analyzed without these people.
  params
    ? search({ resource, words, params }).then(
        ({ rows }) => rows,
        () => [],
      )
    : [];

/**
 * Remembers the people named in a sentence. Searches contacts related to the note's record first, then colleagues, then
 * the user's own contacts.
 */
export async function processEntities(answer: IBotResponse): Promise<void> {
  const people = NotePeople.getInstance();
  const entities = constructBotEntities(answer, true);
  const matches = matchesOf(entities, BotEntity.PERSON_ENTITY, BotEntity.VK_RECORD_NAME, 'EMAIL');
  const relatedParams = matches.length > 0 ? await getParentContextParams('contacts') : undefined;
  let accountParams: readonly BotQueryParam[] | undefined;
  for (const { entityName, value, originalString } of matches) {
    const name = getSystemEntityOS(value, entityName) || originalString.trim();
    if (!name) continue;
    const field = entityName === 'EMAIL' || name.includes('@') ? 'EmailAddress' : 'ContactName';
    let rows = getFilteredContactRows(await findRows('contacts', name, relatedParams), field, name);
    if (rows.length === 0) {
      accountParams ??= await getAccountContextParams();
      rows = getFilteredContactRows(await findRows('contacts', name, accountParams), field, name);
    }
    if (rows.length === 0) {
      const colleagues = getFilteredContactRows(await findRows('resources', name, []), 'PartyName', name);
      const [colleague] = colleagues;
      if (colleague && colleagues.length === 1) people.colleagues.push({ row: colleague, originalText: answer.query });
      else {
        const ownContactsParams = [new BotQueryParam('_userRelevantItems', 'equals', true)];
        rows = getFilteredContactRows(await findRows('contacts', name, ownContactsParams), field, name, true);
      }
    }
    remember(people, name, rows, answer.query);
  }
}

function remember(people: NotePeople, name: string, rows: readonly Row[], originalText: string): void {
  const [row] = rows;
  if (row && rows.length === 1) {
    const isKnown = people.contacts.some((known) =>
      isSameKey(known.row.getPrimaryKeyValue(), row.getPrimaryKeyValue()),
    );
    if (!isKnown) people.contacts.push({ row, originalText });
    return;
  }
  const entries = rows.length > 0 ? rows.map(nameOf) : [{ contactName: name, originalText }];
  for (const entry of entries) people.names = checkAndUpdateAllContacts(people.names, entry);
}

const nameOf = (row: Row): UnresolvedName => ({
  contactName: row.getPrimaryDisplayAttributeName(),
  contactId: row.getPrimaryKeyValue(),
});
