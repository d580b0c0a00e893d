import { foldText } from 'platform';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { toInstant } from '../../util/dates.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { type BotContext, type Mention, Mentions, rowsOf } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { type BotQueryParam, type BotQueryRequest, LAST } from '../contract/botQueryRequest.ts';
import { BotQueryResult } from '../contract/botQueryResult.ts';
import { RequestedFieldUserAction } from '../contract/userActions.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { canBeCalled } from '../language/firstNames.ts';
import { isContactOf, isDemonstrative, isHere, isNeuter, isPlural } from '../language/pronouns.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { itemAt } from '../transform/selection.ts';
import { companyOf, customerTypes, findPlace, getShownCustomer, hasCustomer, isOf } from './currentCustomer.ts';
import { canHaveRelated, fetchRelated } from './related.ts';
import { onlyRow, toPage } from './rows.ts';

// Determines what words such as "it", "her", "there" and "the second one" refer to.

const CONTACTS = 'contacts';
/** Reports, and calls in a customer's history. They're about the past. */
export const pastTypes: readonly string[] = ['callReports', 'interactions'];

/** Returns the record that the chat shows as selected. Undefined if a list was shown since. */
export function getSelectedRow(): Row | undefined {
  return Mentions.getInstance().selected && BotContextManager.getInstance().getContextRow();
}

/**
 * Returns the selected record. After a deal of Kerrigan and a new task to order ice, "what's still open there" and "call
 * them" are about Kerrigan, so this returns the deal.
 */
function getSelectedWithCustomer(): Row | undefined {
  const selected = getSelectedRow();
  const { isJustSaved, records } = Mentions.getInstance();
  return (isJustSaved && selected && !hasCustomer(selected) ? records.find(hasCustomer) : undefined) ?? selected;
}

/** Returns the answer with the selected record, or else the last one with a list. */
export const getLastAnswer = (): BotContext | undefined =>
  Mentions.getInstance().selected?.contexts[0] ?? BotMultiRowContextHandler.getInstance().getContext();

/** Whether the last list contains nothing but the selected record. */
export function isOnlyListed(row: Row | undefined): boolean {
  const [only, other] = BotMultiRowContextHandler.getInstance().getContext()?.response.getRows()?.rows ?? [];
  return only !== undefined && !other && only.getUniqueKey() === row?.getUniqueKey();
}

/** Lets "her" and "their" refer to a person or company that the user has named. */
export function rememberMentioned(row: Row, request: BotQueryRequest): void {
  // After a call to this person, "log it, try again on Monday" still reports on the call.
  const isCalled = BotContextManager.getInstance().getContext()?.response.deviceAction !== undefined;
  if (isCalled && getSelectedRow()?.getUniqueKey() === row.getUniqueKey()) return;
  const resource = row._getResourceName();
  const response = Object.assign(new BotQueryResult(), { resource });
  response.setRows(resource, onlyRow(row));
  BotContextManager.getInstance().setContextByResponse(response, request);
}

/** Returns the records that "this lead" can refer to: the selected one, those in the last list, or the last one. */
export function findOfTypes(types: readonly string[]): CollectionOfRows | undefined {
  const selected = getSelectedRow();
  if (selected && types.includes(selected._getResourceName())) return onlyRow(selected);
  const list = BotMultiRowContextHandler.getInstance().getContext()?.response;
  if (!selected && list?.resource && types.includes(list.resource)) return list.getRows();
  const contexts = BotContextManager.getInstance();
  const lastType = [...contexts.contextMap.keys()].findLast((type) => types.includes(type));
  const last = lastType === undefined ? undefined : contexts.getContextRow(lastType);
  return last && onlyRow(last);
}

/** Returns the name of a record's main contact. */
export async function getContactName(row: Row | undefined): Promise<string | undefined> {
  const attribute = row && (await resolveAttribute('Contact', row._getResourceName(), await loadEntityMap()));
  const name = attribute && row.get(attribute);
  return name ? String(name) : undefined;
}

/** Whether a record meets these conditions. One with "or" is an alternative to the one before it. */
export function meets(row: Row, params: readonly BotQueryParam[]): boolean {
  const isMet = ({ id, operator, value }: BotQueryParam) => {
    const own = row.get(id) ?? '';
    if (operator === 'contains') return foldText(String(own)).includes(foldText(String(value)));
    if (operator === 'notnull') return own !== '';
    return operator === 'notequals' ? own !== value : own === value;
  };
  return params.every((param, index) => {
    const next = params[index + 1];
    return param.conjunction === 'or' || isMet(param) || (next?.conjunction === 'or' && isMet(next));
  });
}

/**
 * Returns the records to which "that call report" or "the appointment" can refer, for example the only one in a list.
 * "The demo" only refers to appointments of this kind.
 */
export function findDefinite(pronoun: string, resource: string, params: readonly BotQueryParam[] = []): readonly Row[] {
  const canBeMeant = (row: Row | undefined) => row?._getResourceName() === resource && meets(row, params);
  const selected = getSelectedRow();
  const shown = [selected, getShownCustomer()].find(canBeMeant);
  if (shown) return [shown];
  // After "how long was the visit", which was a report of the last list, "the visit" is the same.
  const isListedReport =
    selected?._getResourceName() === 'callReports' &&
    getLists().some((list) => list.getRows()?.rows.some((row) => row.getUniqueKey() === selected.getUniqueKey()));
  if (resource === 'appointments' && isListedReport && meets(selected, params)) return [selected];
  const listed = selected && params.length === 0 ? [] : getLists().flatMap((list) => list.getRows()?.rows ?? []);
  const suitable = listed.filter(canBeMeant);
  // After "what did I do on Friday", "the visit" can be a report, but not a team call.
  const reports = listed.filter((row) => row._getResourceName() === 'callReports' && meets(row, params));
  if (resource === 'appointments' && reports.length > 0) {
    const visits = [...suitable, ...reports].filter((row) => row.get('AccountId'));
    return visits.length === 1 ? visits : [];
  }
  if (suitable.length > 0) return params.length === 0 && suitable.length > 1 ? [] : suitable;
  const last = BotContextManager.getInstance().getContextRow(resource);
  // "Book a visit to Lough Derg on Thursday" > "call Eoin" > "move the visit to Friday" isn't about his next one there.
  const isOver = last?.get('ActivityEndDate') !== undefined && toInstant(last.get('ActivityEndDate')) < Date.now();
  const company = selected && !['accounts', CONTACTS].includes(resource) ? companyOf(selected) : undefined;
  const isSameCustomer = last !== undefined && Boolean(company) && !isOver && isOf(last, company);
  // After a task, "the meeting" is the one that the conversation was about before, but after another customer, it's
  // theirs.
  const hasOtherCustomer = selected !== undefined && customerTypes.includes(selected._getResourceName());
  const isLast = isDemonstrative(pronoun) || isSameCustomer || (!customerTypes.includes(resource) && !hasOtherCustomer);
  return last && isLast && canBeMeant(last) ? [last] : [];
}

/** Returns the customer or record to which the last list belongs. */
export const getListOwner = (): Row | undefined => BotMultiRowContextHandler.getInstance().getContext()?.request.parent;

/** Returns the people whom the last answer has named, as after "who's the contact". */
export async function findAnsweredPeople(): Promise<CollectionOfRows | undefined> {
  const selected = getSelectedRow();
  const action = BotContextManager.getInstance().getContext()?.response.userAction;
  const names = action instanceof RequestedFieldUserAction ? String(action.fieldValue).split(', ') : [];
  const isPossible = selected && names.length > 0 && (await canHaveRelated(CONTACTS, selected));
  const related = isPossible ? await fetchRelated(CONTACTS, selected) : undefined;
  const people = related?.rows.filter((row) => names.includes(row.getPrimaryDisplayAttributeName()));
  return people?.length ? toPage(people) : undefined;
}

/** Returns the people that "her" can refer to: those of the selected record or of the list's owner, or the last ones. */
export async function findPeople(pronoun?: string): Promise<CollectionOfRows | undefined> {
  const arePeople = getLists().some(({ resource }) => resource === CONTACTS);
  const selected = getSelectedWithCustomer() ?? (arePeople ? undefined : getListOwner());
  const { request } = BotContextManager.getInstance().getContext() ?? {};
  // "Who owns it" is answered with a colleague, who isn't the contact.
  if (selected && !isContactOf(pronoun) && request?.requestedFields.some(({ id }) => id === 'Owner')) return undefined;
  const answered = await findAnsweredPeople();
  if (answered) return answered;
  // "Who's in the team call" is answered with colleagues.
  if (selected && !hasCustomer(selected) && request?.requestedFields.some(({ id }) => id === 'Contact'))
    return undefined;
  const related =
    selected && (await canHaveRelated(CONTACTS, selected)) ? await fetchRelated(CONTACTS, selected) : undefined;
  // After "call Dan" and "what's the compressor deal worth", "him" is Dan, and not the main contact of the deal.
  const last = isContactOf(pronoun) ? undefined : BotContextManager.getInstance().getContextRow(CONTACTS);
  const isColleague = last && selected && isOf(last, companyOf(selected));
  if (isColleague && canBeCalled(last.getPrimaryDisplayAttributeName(), pronoun)) return onlyRow(last);
  // After a new deal for Dunmore, "him" is nobody from another company.
  const isOther = last !== undefined && selected !== undefined && Boolean(companyOf(selected)) && !isColleague;
  const people = related?.rows.length ? related : isOther ? undefined : findOfTypes([CONTACTS]);
  if (people || !selected || !(await canHaveRelated('accounts', selected))) return people;
  // A task for a company without a contact
  const [account] = (await fetchRelated('accounts', selected)).rows;
  return account && fetchRelated(CONTACTS, account);
}

/** Returns the last record that isn't a person, unless the user has moved on to a person who isn't its contact. */
async function getLastThing(): Promise<Row | undefined> {
  const contexts = BotContextManager.getInstance();
  const types = [...contexts.contextMap.keys()];
  const lastType = types.findLast((type) => type !== CONTACTS);
  const thing = lastType === undefined ? undefined : contexts.getContextRow(lastType);
  if (!thing || types.at(-1) === lastType) return thing;
  const person = contexts.getContextRow(CONTACTS);
  const people = person && (await canHaveRelated(CONTACTS, thing)) ? await fetchRelated(CONTACTS, thing) : undefined;
  return people?.rows.some((row) => row.getUniqueKey() === person?.getUniqueKey()) ? thing : undefined;
}

/**
 * Returns the record that the conversation is about: the one that was shown or named last, or the one to which the last
 * list belongs. Never returns an earlier record, because the user has moved on.
 */
export async function getTopic(pronoun: string | undefined): Promise<Row | undefined> {
  if (isNeuter(pronoun)) return getLastThing();
  const place = isHere(pronoun) ? findPlace() : undefined;
  if (place) return place;
  const selected = getSelectedWithCustomer();
  const list = BotMultiRowContextHandler.getInstance().getContext();
  // After "how many deals do they have", and the answer "one", "their tasks" are those of the customer. But after "her
  // company", "call them" is about the company.
  const isCompany = selected?._getResourceName() === 'accounts';
  const owner = isOnlyListed(selected) && isPlural(pronoun) && !isCompany ? list?.request.parent : undefined;
  // After one appointment and several tasks, the card of the appointment is marked as selected. But after several
  // appointments and one task, the conversation isn't about this task.
  const filled = getLists().filter((each) => each.getRows()?.rows.length);
  const [single, other] = filled.filter((each) => each.getRows()?.rows.length === 1);
  const isUnclear = other !== undefined || (single?.resource === 'tasks' && filled.length > 1);
  return owner ?? selected ?? list?.request.parent ?? (isUnclear ? undefined : single?.getRows()?.rows[0]);
}

/** Returns the customer on screen if all records in a list belong to it. */
export function findCommonOwner(rows: readonly Row[]): Row | undefined {
  const owner = getShownCustomer();
  const company = owner && companyOf(owner);
  return company && rows.every((row) => isOf(row, company)) ? owner : undefined;
}

/** Returns the request with which the user has created a record in this conversation. */
export const findCreation = (row: Row): BotQueryRequest | undefined =>
  Mentions.getInstance().contexts.findLast(
    (answer) => answer.request.method === 'CREATE' && rowsOf(answer)[0]?.getUniqueKey() === row.getUniqueKey(),
  )?.request;

/** Returns the records in the last list, and those that were shown since. */
export const getLatestRows = (): readonly Row[] =>
  Mentions.getInstance().latestAnswers.flatMap(({ contexts }) => contexts.flatMap(rowsOf));

/**
 * Returns the record that the conversation was about last, if the user can mean several. After one of Kerrigan's deals
 * and "call the contact", "the deal" is still that deal. Returns all if the user has moved on to another customer.
 */
export function pickLatest(rows: readonly Row[]): readonly Row[] {
  const customer = getShownCustomer();
  const company = customer && companyOf(customer);
  for (const { contexts } of Mentions.getInstance().latestAnswers) {
    const keys = contexts.flatMap(rowsOf).map((row) => row.getUniqueKey());
    const picked = rows.filter((row) => keys.includes(row.getUniqueKey()));
    const isOfOther = picked.some((row) => company && hasCustomer(row) && !isOf(row, company));
    if (picked.length > 0) return picked.length === 1 && !isOfOther ? picked : rows;
  }
  return rows;
}

/** Returns the name of the company that the conversation is about, also if it's that of a person or an appointment. */
export async function getTopicCompany(): Promise<unknown> {
  const topic = await getTopic(undefined);
  const type = topic?._getResourceName() ?? '';
  if (type === 'accounts') return topic?.getPrimaryDisplayAttributeName();
  const attribute = topic && (await resolveAttribute('Account', type, await loadEntityMap()));
  return (attribute && topic.get(attribute)) || undefined;
}

/** Returns the lists in the last answer with a list. Each has its own numbers. */
export function getLists(): readonly BotQueryResult[] {
  return Mentions.getInstance().lists.map(({ response }) => response);
}

/**
 * Returns the records of a type that were shown one by one, as in "Ciara's mobile" > "Donal's mobile". Empty if there's only
 * one, or if one of the last two comes from a longer list, to which numbers still refer.
 */
export function getShownSingly(): readonly Row[] {
  const { answers } = Mentions.getInstance();
  const rowsIn = ({ contexts }: Mention) => contexts.flatMap(rowsOf);
  const listedAt = answers.findLastIndex((mention) => rowsIn(mention).length > 1);
  const rows = answers.slice(listedAt + 1).flatMap(rowsIn);
  const type = rows.at(-1)?._getResourceName();
  const sameType = rows.filter((row) => row._getResourceName() === type);
  // The latest version of each record, in the order in which they came up first
  const shown = [...new Map(sameType.map((row) => [row.getUniqueKey(), row])).values()];
  if (shown.length < 2 || !getSelectedRow()) return [];
  const listed = answers.slice(listedAt, listedAt + 1).flatMap(rowsIn);
  const keys = listed.map((row) => row.getUniqueKey());
  return shown.slice(-2).some((row) => keys.includes(row.getUniqueKey())) ? [] : shown;
}

/**
 * Returns the records with this number, one from each list. Without a list, it can be any record that was shown on its own.
 */
export function listNumbered(index: number): readonly Row[] {
  const single = getShownSingly();
  if (single.length > 0 && index !== LAST) return itemAt(single, index) ? single : [];
  const pages = Mentions.getInstance().numbered.map(rowsOf);
  const selected = getSelectedRow();
  // After a new appointment and a new task, "the first one" would be either of them.
  const isThing = (row: Row) => !['accounts', CONTACTS].includes(row._getResourceName());
  const things = new Set(
    Mentions.getInstance()
      .records.filter(isThing)
      .map((row) => row.getUniqueKey()),
  );
  const only = selected && !(isThing(selected) && things.size > 1) ? [selected] : [];
  return (pages.length > 0 ? pages : [only]).flatMap((rows) => itemAt(rows, index) ?? []);
}
