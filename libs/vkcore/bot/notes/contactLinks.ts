/*
 * Compares the contacts named in a note with the account, opportunity and lead of the note's
 * record, and builds an update row for each link that doesn't exist yet. A contact without an
 * account gets a row that links it to the note's account. A contact with an account is instead
 * checked against the opportunity and the lead, if they belong to that same account. The contacts
 * come from `NotePeople`, so the note's sentences must be processed before `findMissingLinks`
 * runs. The rows are returned to the caller and not saved here.
 */
import { Constants } from '../../constants/index.ts';
import { DataManagerFactory } from '../../data/manager/dataManagerFactory.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { Row } from '../../model/row.ts';
import { isSameKey } from '../../util/keys.ts';
import { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { createRowWithoutContext } from '../request/newRow.ts';
import { fetchDetailByPrimaryKey } from '../request/queries.ts';
import { getContextAssociatedResourceObjectId, NotePeople } from './people.ts';

/** Names of the collection and attributes in which opportunities and leads store their contacts and their account. */
const contactLists = {
  opportunities: { child: 'OpportunityContact', id: 'PERPartyId', account: 'TargetPartyId', keys: ['OptyId', 'Name'] },
  leads: { child: 'MklLeadTcMembers1', id: 'PartyId', account: 'CustomerId', keys: ['LeadId', 'Name'] },
} as const;

type WithContacts = keyof typeof contactLists;

/**
 * Skips the first 50 contacts and asks for up to 450 more, so the check reaches at most the 500th.
 */
const REMAINING_CONTACTS = { offset: 50, limit: 450 };

/**
 * Whether the record contains the contact. If the device doesn't have all of the record's contacts, fetches the others
 * first.
 */
async function hasContact(row: Row, resource: WithContacts, contact: unknown): Promise<boolean> {
  const { child, id } = contactLists[resource];
  if (row.getChildrenWithHasMore().some((list) => list[Constants.ROW_LARGE_CHILD_LIST_CHILD_NAME] === child)) {
    const { offset, limit } = REMAINING_CONTACTS;
    // The fetched list itself isn't used: the check below reads the children of `row`. After a
    // failed fetch, it works with the contacts that the row already has.
    await DataManagerFactory.getInstance()
      .createDataManager()
      .fetchSortedChildObects(child, row, undefined, Constants.DATA_FETCH_SOURCE_REMOTE, offset, limit)
      .catch((error: unknown) => VKCoreLogger.getLogger().warn('Failed to fetch the remaining contacts: ', error));
  }
  // Must be counted after the fetch, or contacts added by it would be left out.
  const count = row.getChildRowCount(child);
  return Array.from({ length: count }, (_, index) => row.getChildRow(child, index)?.[id]).some((key) =>
    isSameKey(key, contact),
  );
}

async function readAssociated(resource: string): Promise<Row | undefined> {
  const id = getContextAssociatedResourceObjectId(resource);
  return id ? (await fetchDetailByPrimaryKey(resource, id))?.rows[0] : undefined;
}

const valuesOf = (row: Row, names: readonly string[]) => Object.fromEntries(names.map((name) => [name, row.get(name)]));

const createEmptyRow = (resource: string) =>
  createRowWithoutContext(resource, Object.assign(new BotQueryRequest(), { resource, method: 'UPDATE' }));

async function linkToAccount(contact: Row, account: Row): Promise<Row> {
  const row = await createEmptyRow('contacts');
  row.setCurrentValues({
    ...valuesOf(contact, ['PartyId', 'ContactName']),
    AccountPartyId: account.getPrimaryKeyValue(),
    AccountName: account.getPrimaryDisplayAttributeName(),
  });
  return row;
}

/**
 * The row identifies the existing record by its key and name, and carries just the one new contact
 * instead of the whole list.
 */
async function linkToRecord(record: Row, resource: WithContacts, contact: Row): Promise<Row> {
  const { child, id, keys } = contactLists[resource];
  const row = await createEmptyRow(resource);
  row.setCurrentValues(valuesOf(record, keys));
  row.insertChildRow(child, { [id]: contact.get('PartyId'), PartyName: contact.get('ContactName') });
  return row;
}

export interface ContactLink {
  readonly row: Row;
  readonly sentence: string;
}

/** Finds contacts in the note that aren't linked to the account, opportunity or lead of the note yet. */
export async function findMissingLinks(): Promise<readonly ContactLink[]> {
  const links: ContactLink[] = [];
  try {
    // The order matters: `records[0]` is the opportunity and `records[1]` the lead, as in the loop
    // below. If one of the reads fails, no links are returned.
    const [account, ...records] = await Promise.all(['accounts', 'opportunities', 'leads'].map(readAssociated));
    for (const { row: contact, originalText: sentence } of NotePeople.getInstance().contacts) {
      const employer = contact.get('AccountPartyId');
      if (!employer) {
        if (account) links.push({ row: await linkToAccount(contact, account), sentence });
        continue;
      }
      for (const [index, resource] of (['opportunities', 'leads'] as const).entries()) {
        const record = records[index];
        // Skips a missing record too, because `employer` has a value here. A contact of account 7
        // isn't linked to an opportunity of account 8.
        if (record?.get(contactLists[resource].account) !== employer) continue;
        if (await hasContact(record, resource, contact.get('PartyId'))) continue;
        links.push({ row: await linkToRecord(record, resource, contact), sentence });
      }
    }
  } catch (error) {
    VKCoreLogger.getLogger().warn('Exception in generate update recommendations ', error);
  }
  // After an exception, this still returns the links found before it.
  return links;
}
