import { BotMultiRowContextHandler } from '../context/multiRowContext.ts';
import { BotQueryRequest } from '../contract/botQueryRequest.ts';
import { isSameName } from '../language/phrases.ts';
import { findOwnerByName } from './guess.ts';
import { getKeptName, refineLastSearch } from './refineRequest.ts';
import { isRelated } from './related.ts';
import { jobPattern } from './rows.ts';
import { findAccountsIn, placePrepositions } from './search.ts';

/**
 * Matches what comes before a name that filters the shown list, as in "and in Galway" or "only the ones for Kerrigan".
 */
const beforeName =
  /^(?:(?:(?:what|how) about|how many|how much|which one|and|but|or|so|ok|no|only|just|show|me|which|what|of|them|these|those|(?<=of )that|ones|(?<!the )one|the|are|is|was|were|there|any|anything|please|\p{L}{2,}est)[\s,]+)*(in|around|near|from|for|with|at|about|to)(?: the)?$/iu;

/** Returns the "buyer" in "Thurles buyer" or "buyer". Undefined if the words only mean a place or customer. */
async function findWordsWithoutPlace(name: string): Promise<string | undefined> {
  if (await findAccountsIn(name)) return undefined;
  const words = name.split(' ');
  for (let count = words.length - 1; count > 0; count--) {
    const [start, end] = [words.slice(0, count).join(' '), words.slice(-count).join(' ')];
    if (await findAccountsIn(start)) return words.slice(count).join(' ');
    if (await findAccountsIn(end)) return words.slice(0, -count).join(' ');
  }
  return name;
}

/** Returns the request of the shown list of people with another job. Undefined if the words are none. */
async function replaceFilterWords(words: string): Promise<BotQueryRequest | undefined> {
  const { request, response } = BotMultiRowContextHandler.getInstance().lastSearch ?? {};
  if (response?.resource !== 'contacts' || !request || !jobPattern.test(words)) return undefined;
  const { recordName = '' } = request;
  const filterWords = request.filterWords ?? (await findWordsWithoutPlace(recordName));
  const place = recordName.replace(filterWords ?? '', '').trim();
  const job = words.replace(/s$/, '');
  return refineLastSearch({ recordName: `${job} ${place}`.trim(), filterWords: job });
}

/**
 * Returns the request of the shown list with a new place, customer or person, as in "and in Galway?". Undefined if the
 * utterance has nothing to do with the list.
 */
export async function renameListFilter({
  utterance,
  recordName: name,
  resourceOriginalString: typeWords,
  ...request
}: BotQueryRequest): Promise<BotQueryRequest | undefined> {
  const { method, child, isFieldQuery, deviceAction } = request;
  const isPlain = method === 'GET' && !typeWords && !child && !isFieldQuery && !deviceAction;
  const lists = BotMultiRowContextHandler.getInstance();
  const { request: earlier, response: list } = lists.lastSearch ?? {};
  const resource = list?.resource;
  const before = utterance.slice(0, utterance.indexOf(name ?? '')).trim();
  // "Just Cork" and "what about Cork" also mean a place, and "and Kilrush Creamery?" a customer.
  const isBare = /^(?:(?:and|or|but|so|ok)[\s,]+)*(?:only|just|and|or|(?:what|how) about)$/i.test(before);
  // "Only the Limerick ones"
  const isDescription =
    /^(?:(?:and|but|no|show)[\s,]+)*(?:only|just|and|what about) the$/i.test(before) &&
    /\bones?[\s.?!]*$/i.test(utterance);
  // "Which of those is Gerard's"
  const isPossessive = /^(?:and )?which (?:one |ones )?(?:of (?:them|those|these) )?(?:is|are)$/i.test(before);
  const preposition = isBare || isDescription ? 'in' : isPossessive ? 'for' : beforeName.exec(before)?.[1];
  if (!earlier || !resource || !name || !isPlain || !preposition) return undefined;
  // After "buyers in Cork", "and finance managers" means those in Cork.
  const replaced = isBare ? await replaceFilterWords(name) : undefined;
  if (replaced) return replaced;
  const accounts = placePrepositions.includes(preposition.toLowerCase()) ? await findAccountsIn(name) : undefined;
  const isAccount = accounts?.some((row) => isSameName(row.getPrimaryDisplayAttributeName(), name)) === true;
  if (accounts && !isAccount) {
    // After "only the buyers", "and in Cork" means the buyers there.
    const keptName = await getKeptName();
    const listFilter = list?.isFilter ? (list.filterWords ?? list.searchText) : undefined;
    const filterWords = earlier.filterWords ?? listFilter ?? (keptName && (await findWordsWithoutPlace(keptName)));
    const earlierName = keptName && filterWords ? keptName.replace(filterWords, '').trim() : keptName;
    // After "people named O'Brien", "and in Bandon" means the O'Briens there. After "deals in Cork", it means another
    // place.
    const earlierAccounts = earlierName ? await findAccountsIn(earlierName) : undefined;
    const earlierKeys = new Set(earlierAccounts?.map((row) => row.getUniqueKey()));
    // After "deals in Cork", "which of them are in Mallow" narrows the place, and "and in Galway" replaces it.
    const isPart = accounts.every((row) => earlierKeys.has(row.getUniqueKey()));
    const isNarrowed = /\b(?:of|among) (?:them|those|these)\b/i.test(utterance);
    const isOtherPlace = !earlierName || (earlierAccounts !== undefined && (isPart || !isNarrowed));
    const ownName = isOtherPlace ? name : `${earlierName} ${name}`;
    return refineLastSearch({
      recordName: filterWords ? `${filterWords} ${ownName}` : ownName,
      filterWords,
      botResource: { ...earlier.botResource, context: undefined },
      intentType: 'GET_SALES_RECORDS',
    });
  }
  const owned = Object.assign(new BotQueryRequest(), {
    resource,
    utterance: isBare || isPossessive || isAccount ? `for ${name}` : utterance,
    recordName: name,
  });
  await findOwnerByName(owned);
  const context = owned.botResource?.context;
  if (!context?.resource || !(await isRelated(resource, context.resource)).hasRelationShip) return undefined;
  return refineLastSearch({ recordName: undefined, botResource: { ...earlier.botResource, context } });
}
