import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { Mentions, rowsOf } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { canBeCalled, isWomansName } from '../language/firstNames.ts';
import { isContactOf, isFeminine, isGendered, isNeuter, isPersonal } from '../language/pronouns.ts';
import { CONTACTS } from './chooseRecord.ts';
import { companyOf, getShownCustomer, isOf } from './currentCustomer.ts';
import { askForRecord } from './prompts.ts';
import { findCreation, findPeople, getContactName, getLists, getSelectedRow } from './references.ts';
import { canHaveRelated, fetchRelated } from './related.ts';
import { onlyRow, toPage } from './rows.ts';
import type { SearchTask } from './searchTask.ts';

/** A question for a record, if possible of this type. */
export interface Ask {
  readonly ask: string | undefined;
  /** Records to suggest first. */
  readonly likely?: readonly Row[];
}

const isPerson = (row: Row | undefined) => row?._getResourceName() === CONTACTS;

/** Returns whether the user has called a person "her" or "she" last. Undefined if they have used no such word. */
function wasCalledWoman(person: Row): boolean | undefined {
  const words = Mentions.getInstance().contexts.flatMap((context) => {
    // In "his buyer", the word refers to the person whose colleague it is.
    const { parent = rowsOf(context)[0], pronoun } = context.request;
    return isGendered(pronoun) && parent?.getUniqueKey() === person.getUniqueKey() ? [pronoun] : [];
  });
  return words.length > 0 ? isFeminine(words.at(-1)) : undefined;
}

const isWoman = (person: Row): boolean | undefined =>
  wasCalledWoman(person) ?? isWomansName(person.getPrimaryDisplayAttributeName());

const isFirst = (row: Row, index: number, rows: readonly Row[]): boolean =>
  rows.findIndex((each) => each.getUniqueKey() === row.getUniqueKey()) === index;

/**
 * Finds the person whom "her" means. After "call Lucia" and "call Ronan", that isn't Ronan, so the user has to choose,
 * unless they have called only Lucia so before.
 */
export async function findPerson(pronoun: string | undefined): Promise<CollectionOfRows | Ask | undefined> {
  // "New contact Declan Murphy at Adare Dairies" > "call him" isn't about a colleague if Declan wasn't saved.
  if (Mentions.getInstance().typesOf('unsaved').includes(CONTACTS)) return { ask: CONTACTS };
  const people = await findPeople(pronoun);
  // "Show Bandon Cold Stores" > "who's the buyer" > "call him" isn't about somebody else there if nobody was found.
  const [missing] = Mentions.getInstance().missing;
  const isAboutPerson = [missing?.request.parent, getSelectedRow()].some(isPerson);
  if (missing?.response.resource === CONTACTS && !isAboutPerson && !isContactOf(pronoun))
    return { ask: CONTACTS, likely: people?.rows ?? [] };
  const isForWoman = isFeminine(pronoun);
  const [person, other] = people?.rows ?? [];
  if (people && other && !people.hasMore && isGendered(pronoun)) {
    const suitable = people.rows.filter((row) => isWoman(row) !== !isForWoman);
    const [only, another] = suitable;
    // "Show Kerrigan Cold Storage" > "call him" means the only man who works there.
    if (only && !another && isWoman(only) === isForWoman) return onlyRow(only);
    // "Find Aoife" > "show her company" > "call her" asks whom, and offers Aoife first.
    const keys = suitable.map((row) => row.getUniqueKey());
    const last = Mentions.getInstance().records.find((row) => keys.includes(row.getUniqueKey()));
    return toPage([last ?? [], suitable, people.rows].flat().filter(isFirst));
  }
  if (!person || other || !isGendered(pronoun) || isWoman(person) !== !isForWoman) return people;
  const canBeMeant = (row: Row) => isPerson(row) && isWoman(row) === isForWoman;
  // "Who works at Kerrigan Cold Storage" > "her number" > "his number" is about the only man in the list.
  const [listed, otherListed] = getLists()
    .flatMap((list) => list.getRows()?.rows ?? [])
    .filter(canBeMeant);
  if (listed && !otherListed && !Mentions.getInstance().recordsSinceList.some(canBeMeant)) return onlyRow(listed);
  const before = Mentions.getInstance().records.filter(canBeMeant);
  const [last] = before;
  const isOnlyOne = before.every((row) => row.getUniqueKey() === last?.getUniqueKey());
  if (last && isOnlyOne && wasCalledWoman(last) !== undefined) return onlyRow(last);
  return { ask: CONTACTS, likely: [last ?? [], person].flat() };
}

const isCalled = (pronoun: string | undefined) => (row: Row) =>
  canBeCalled(row.getPrimaryDisplayAttributeName(), pronoun);

/**
 * Finds the person whom "her" means in a new record if the last answer was about somebody else: "call Una" > "what's next" >
 * "remind me to call her at two"
 */
export async function findCurrentPerson(pronoun: string | undefined): Promise<CollectionOfRows | undefined> {
  const [customer, selected] = [getShownCustomer(), getSelectedRow()];
  const isSame = customer?.getUniqueKey() === selected?.getUniqueKey();
  const isCompany = customer?._getResourceName() === 'accounts';
  if (!customer || isSame || isCompany || !isGendered(pronoun)) return undefined;
  // "Text Helen I'm late" > "remind me to call her"
  if (selected && isPerson(selected) && isCalled(pronoun)(selected)) return undefined;
  const canHavePeople = !isPerson(customer) && (await canHaveRelated(CONTACTS, customer));
  const people = canHavePeople ? (await fetchRelated(CONTACTS, customer)).rows : [customer].filter(isPerson);
  const [person, other] = people.filter(isCalled(pronoun));
  return person && !other ? onlyRow(person) : undefined;
}

/** Returns the contacts of the records in the last lists whom "him" can also mean. */
async function findOtherPeople(last: Row, pronoun: string): Promise<readonly Row[]> {
  const rows = getLists().flatMap((list) => list.getRows()?.rows ?? []);
  const names = await Promise.all(rows.map(getContactName));
  const isOther = (name: string | undefined) =>
    name !== undefined && name !== last.getPrimaryDisplayAttributeName() && canBeCalled(name, pronoun);
  const pages = await Promise.all(
    rows.filter((_, index) => isOther(names[index])).map((row) => fetchRelated(CONTACTS, row)),
  );
  return pages.flatMap((page) => page.rows).filter(isFirst);
}

/**
 * Returns the people whom "him" probably means if it can also be somebody else: after a sentence that wasn't understood,
 * such as "her boss is Eoin", and after a list of others' records. Undefined if it's clear.
 */
async function findLikely(pronoun: string): Promise<readonly Row[] | undefined> {
  const { isInDoubt, records } = Mentions.getInstance();
  if (isInDoubt) {
    const found = await findPerson(pronoun);
    const likely = (found && 'ask' in found ? found.likely : found?.rows) ?? [];
    return likely.length > 0 ? likely : records.filter(isPerson).slice(0, 1);
  }
  const last = BotContextManager.getInstance().getContextRow(CONTACTS);
  const selected = getSelectedRow();
  // "Call Tadhg" > "book a visit to Killarney Biologics" > "text him" can be Tadhg or the contact there, whom nobody has named.
  const isForCompany = selected && findCreation(selected)?.parent?._getResourceName() === 'accounts';
  if (last && isForCompany && isCalled(pronoun)(last) && !isOf(last, companyOf(selected))) {
    const others = (await findPeople(pronoun))?.rows.filter(isCalled(pronoun)) ?? [];
    return others.length > 0 ? [last, ...others] : undefined;
  }
  const lists = selected ? [] : getLists();
  // After "what's due today", "text him see you Friday" isn't for the contact of a task.
  const areOthers =
    lists.some(({ resource }) => resource !== 'tasks') && lists.every(({ resource }) => resource !== CONTACTS);
  // "Lunch with Seamus on Friday" > "what else do I have on Friday" > "text him", if the others are with women
  const others = last && areOthers ? await findOtherPeople(last, pronoun) : [];
  if (others.length === 0) return undefined;
  // "Her appointments" are about her, and "what deals do they have" is about her company.
  const owner = BotMultiRowContextHandler.getInstance().getContext()?.request.parent;
  const isHers = isPerson(owner) || (last && owner && isOf(last, owner.getPrimaryDisplayAttributeName()));
  return last && !isHers ? [last, ...others] : undefined;
}

/** Asks whom the user wants to contact or meet if that isn't certain. */
export async function askWhom({ request, answer, result }: SearchTask): Promise<BotQueryResult | undefined> {
  const { pronoun, method, child, deviceAction } = request;
  const isMeeting = method === 'CREATE' && !child;
  const isForPerson = isPersonal(pronoun) || isPerson(getSelectedRow());
  if (!pronoun || isNeuter(pronoun) || !isForPerson || isContactOf(pronoun) || !(deviceAction || isMeeting))
    return undefined;
  const isClear = isMeeting && !Mentions.getInstance().isInDoubt && (await findCurrentPerson(pronoun)) !== undefined;
  const likely = isClear ? undefined : await findLikely(pronoun);
  return likely && askForRecord(request, result, answer, CONTACTS, isMeeting ? 'parent' : 'subject', likely);
}
