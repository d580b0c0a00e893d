import { foldText } from 'platform';
import type { Row } from '../../model/row.ts';
import type { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { getImpliedParams } from '../language/params.ts';
import { isSmallWord, linksOwner } from '../language/pronouns.ts';
import { getShownCustomer } from './currentCustomer.ts';
import { MAX_COMPARED, searchName } from './queries.ts';
import { findCommonOwner, getLatestRows } from './references.ts';

const TASKS = 'tasks';

const toWords = (text: unknown): readonly string[] =>
  foldText(String(text ?? ''))
    .split(/\s+/)
    .filter((word) => word !== '' && !isSmallWord(word));

const namesOfOwner = (row: Row): readonly string[] =>
  toWords(`${row.get('AccountName')} ${row.get('PrimaryContactName')}`);

/** Whether a task has exactly these words, apart from its customer's name: "prepare quote for Dungarvan Mills" */
function isSameErrand(row: Row, words: readonly string[]): boolean {
  const subject = toWords(row.getPrimaryDisplayAttributeName());
  const others = words.filter((word) => !subject.includes(word) && !linksOwner(word));
  return subject.every((word) => words.includes(word)) && others.every((word) => namesOfOwner(row).includes(word));
}

/**
 * Finds the open tasks that "check the credit limit today" or "I'll send it on Friday" can mean, instead of a new one. Tasks on
 * screen can have more words. Others must belong to the customer that the user has named, or that the conversation is about.
 */
export async function findExistingErrands(request: BotQueryRequest): Promise<readonly Row[]> {
  const { resource, text = '', resourceOriginalString = '' } = request;
  const words = toWords(text);
  const [verb, ...others] = words;
  // "Remind me to" begins a new task.
  if (resource !== TASKS || !verb || foldText(text.trim()) !== foldText(resourceOriginalString.trim())) return [];
  const isShown = (row: Row) => {
    const [first, ...rest] = toWords(row.getPrimaryDisplayAttributeName());
    const isOpen = row._getResourceName() === TASKS && row.get('StatusCode') !== 'COMPLETE';
    return isOpen && first === verb && others.every((word) => rest.includes(word));
  };
  const shown = new Map(getLatestRows().flatMap((row) => (isShown(row) ? [[row.getUniqueKey(), row]] : [])));
  if (shown.size > 0 || others.length === 0) return [...shown.values()];
  const params = await getImpliedParams(TASKS, []);
  const { rows } = await searchName({ resource, words: verb, params, limit: MAX_COMPARED });
  const same = rows.filter((row) => isSameErrand(row, words));
  const isNamed = (row: Row) => words.some((word) => namesOfOwner(row).includes(word));
  const isMeant = same.some(isNamed) ? isNamed : (row: Row) => findCommonOwner([row]) !== undefined;
  return same.some(isNamed) || getShownCustomer() ? same.filter(isMeant) : same;
}
