import { foldText } from 'platform';
import type { Row } from '../../model/row.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager, LIFETIME } from '../context/contextManager.ts';
import { type BotContext, type Mention, Mentions, rowsOf } from '../context/mentions.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { valuesOf } from '../language/entities.ts';
import { hasWholeWords } from '../language/phrases.ts';
import { canHaveRelated, fetchRelated } from './related.ts';

// Decides whom the conversation is about if the user doesn't say so. A customer, a person or one of their records stays the
// subject until the user names, calls or selects another one.

const { DATE_ENTITY, DURATION_ENTITY } = BotEntity;
const ACCOUNTS = 'accounts';
const CONTACTS = 'contacts';
const REPORTS = 'callReports';
/** Attributes with the name of a record's company. */
const companyNames = ['AccountName', 'TargetPartyName', 'CustomerPartyName', 'AccountPartyUniqueName'];
/** Types to whose records others can belong. */
export const customerTypes: readonly string[] = ['accounts', CONTACTS, 'opportunities', 'leads'];

/** Whether a person works at this company, or another record belongs to it. */
export const isOf = (row: Row, company: unknown): boolean =>
  companyNames.some((name) => foldText(String(row.get(name) ?? '')).includes(foldText(String(company))));

/** Returns the name of a record's company, or of the company itself. */
export const companyOf = (row: Row): unknown =>
  row._getResourceName() === 'accounts'
    ? row.getPrimaryDisplayAttributeName()
    : companyNames.map((name) => row.get(name)).find(Boolean);

/** Whether a record is a customer, or belongs to one. */
export function hasCustomer(row: Row): boolean {
  const references = row.getDefinition().getTypeDefinition().getReferences();
  const keys = ['accounts', CONTACTS].flatMap((type) => references.get(type)?.sourceKey ?? []);
  return customerTypes.includes(row._getResourceName()) || keys.some((key) => row.get(key));
}

/** Whether the user has asked for tasks or planned appointments without naming a customer, as in "what's on Friday". */
function isOnAgenda({ request, response }: BotContext, row: Row): boolean {
  const { method, parent, recordName, parentRecordName, pronoun, index } = request;
  const isChosen = (parent ?? recordName ?? parentRecordName ?? pronoun) !== undefined || index >= 0;
  const isAhead = row._getResourceName() === 'tasks' || toInstant(row.get('ActivityStartDate')) > Date.now();
  return method === 'GET' && !isChosen && !response.deviceAction && isAhead;
}

/** Whether the user has only written to somebody, or wants to be reminded of them. */
function isAboutOther({ request, response: { deviceAction, resource } }: BotContext): boolean {
  const isReminder = request.method === 'CREATE' && (request.resource === 'tasks' || resource === 'tasks');
  return isReminder || (deviceAction !== undefined && deviceAction.action !== 'CALL');
}

/** Returns the record that makes its customer the subject. Undefined for a list of everybody. */
function findSubject({ how, contexts }: Mention, isAside: (context: BotContext, row: Row) => boolean): Row | undefined {
  if (how === 'listed') return contexts.findLast(({ request }) => request.parent)?.request.parent;
  const [context] = contexts;
  const [row] = context ? rowsOf(context) : [];
  return context && row && !isAside(context, row) ? row : undefined;
}

/**
 * Returns the customer or person that the conversation is about, or the last record of theirs. Without any, it's the one of
 * the selected record, as after "what's next".
 */
export function getShownCustomer(): Row | undefined {
  const { answers, selected } = Mentions.getInstance();
  const recent = answers.filter(({ createdDate }) => createdDate + LIFETIME > Date.now()).toReversed();
  const findIn = (mentions: readonly Mention[], isAside: (context: BotContext, row: Row) => boolean) =>
    mentions.map((mention) => findSubject(mention, isAside)).find((row) => row && hasCustomer(row));
  return (
    findIn(recent, (context, row) => isAboutOther(context) || isOnAgenda(context, row)) ??
    findIn(recent, isOnAgenda) ??
    findIn(selected ? recent.slice(0, 1) : [], () => false)
  );
}

/** Returns the last person of the conversation if they work at the same company as the one that a record belongs to. */
export function findColleague(record: Row): Row | undefined {
  const person = Mentions.getInstance().records.find((row) => row._getResourceName() === CONTACTS);
  const company = companyOf(record);
  return person && company && isOf(person, company) ? person : undefined;
}

const isPerson = (row: Row | undefined): row is Row => row?._getResourceName() === CONTACTS;

/** Returns the people whom the user has named, called or selected. The latest is the first. */
function findKnownPeople(): readonly Row[] {
  const { contexts, records } = Mentions.getInstance();
  const last = BotContextManager.getInstance().getContextRow(CONTACTS);
  const people = [last, ...records, ...contexts.map(({ request }) => request.parent).toReversed()].filter(isPerson);
  return [...new Map(people.map((row) => [row.getUniqueKey(), row])).values()];
}

/**
 * Returns the people whom a name means in this conversation: those whom the user has named, called or selected, and those of the
 * selected record, as in "when is the demo" > "call Hugh". After a call to a person, their colleagues aren't meant.
 */
export async function findPeopleNamed(name: string): Promise<readonly Row[]> {
  // "Tom" isn't the Tomasz from before.
  const hasName = (row: Row) =>
    name.split(/\s+/).every((word) => hasWholeWords(foldText(row.getPrimaryDisplayAttributeName()), foldText(word)));
  const known = findKnownPeople().filter(hasName);
  const selected = Mentions.getInstance().selected && BotContextManager.getInstance().getContextRow();
  const hasPeople = selected && !isPerson(selected) && (await canHaveRelated(CONTACTS, selected));
  const present = (hasPeople ? (await fetchRelated(CONTACTS, selected)).rows : [selected].filter(isPerson)).filter(
    hasName,
  );
  const presentKeys = present.map((row) => row.getUniqueKey());
  const both = known.filter((row) => presentKeys.includes(row.getUniqueKey()));
  return both.length > 0 ? both : [...present, ...known];
}

const saysPlace = ({ request: { method, meanings, values } }: BotContext): boolean =>
  method === 'GET' && meanings.whereabouts !== undefined && valuesOf(values, DATE_ENTITY, DURATION_ENTITY).length === 0;

/** Returns the customer where the user is, as in "I'm at Bandon Mills". */
export function findPlace(): Row | undefined {
  const contexts = Mentions.getInstance().answers.findLast((each) => each.contexts.some(saysPlace))?.contexts ?? [];
  const named = [...contexts.flatMap(rowsOf), ...contexts.flatMap(({ request }) => request.parent ?? [])];
  return named.find((row) => row._getResourceName() === ACCOUNTS);
}

/** Returns the customer where the user is, until the visit is logged. */
export function findVisited(): Row | undefined {
  const place = findPlace();
  const { answers } = Mentions.getInstance();
  const since = answers.slice(answers.findLastIndex((each) => each.contexts.some(saysPlace)));
  const isReport = (row: Row) => row._getResourceName() === REPORTS && isOf(row, place && companyOf(place));
  return since.some(({ contexts }) => contexts.flatMap(rowsOf).some(isReport)) ? undefined : place;
}
