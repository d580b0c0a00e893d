import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Row } from '../../model/row.ts';
import { BotContextManager } from '../context/contextManager.ts';
import { Mentions, rowsOf } from '../context/mentions.ts';
import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import type { BotQueryResult } from '../contract/botQueryResult.ts';
import { loadEntityMap } from '../language/entityMap.ts';
import { canBeCalled, isWomansName } from '../language/firstNames.ts';
import { isContactOf, isFeminine, isGendered, isNeuter, isPersonal } from '../language/pronouns.ts';
import { resolveAttribute } from '../transform/attributes.ts';
import { CONTACTS } from './chooseRecord.ts';
import { askForRecord } from './prompts.ts';
import { findPeople, getLists, getSelectedRow, isOf } from './references.ts';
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

/** Whether "him" can also mean the contact of a record in the last lists. */
async function hasOtherPeople(last: Row, pronoun: string): Promise<boolean> {
  const map = await loadEntityMap();
  const names = await Promise.all(
    getLists().map(async (list) => {
      const attribute = await resolveAttribute('Contact', list.resource ?? '', map);
      return list.getRows()?.rows.flatMap((row) => (attribute && row.get(attribute)) || []) ?? [];
    }),
  );
  return names
    .flat()
    .some((name) => name !== last.getPrimaryDisplayAttributeName() && canBeCalled(String(name), pronoun));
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
  const lists = getSelectedRow() ? [] : getLists();
  const areOthers = lists.length > 0 && lists.every(({ resource }) => resource !== CONTACTS);
  // "Lunch with Seamus on Friday" > "what else do I have on Friday" > "text him", if the others are with women
  if (last && areOthers && !(await hasOtherPeople(last, pronoun))) return undefined;
  // "Her appointments" are about her, and "what deals do they have" is about her company.
  const owner = BotMultiRowContextHandler.getInstance().getContext()?.request.parent;
  const isHers = isPerson(owner) || (last && owner && isOf(last, owner.getPrimaryDisplayAttributeName()));
  return last && areOthers && !isHers ? [last] : undefined;
}

/** Asks whom the user wants to contact or meet if that isn't certain. */
export async function askWhom({ request, answer, result }: SearchTask): Promise<BotQueryResult | undefined> {
  const { pronoun, method, child, deviceAction } = request;
  const isMeeting = method === 'CREATE' && !child;
  const isForPerson = isPersonal(pronoun) || isPerson(getSelectedRow());
  if (!pronoun || isNeuter(pronoun) || !isForPerson || isContactOf(pronoun) || !(deviceAction || isMeeting))
    return undefined;
  const likely = await findLikely(pronoun);
  return likely && askForRecord(request, result, answer, CONTACTS, isMeeting ? 'parent' : 'subject', likely);
}
