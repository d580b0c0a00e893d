import type { Row } from '../../../model/row.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { constructBotEntities, matchesOf, withoutWords } from '../../language/entities.ts';
import { capitalizeName } from '../../language/phrases.ts';
import { search } from '../../request/queries.ts';
import { findAccountsIn } from '../../request/search.ts';
import { hasCustomer } from './ignoredValues.ts';
import { createFieldFinder, findFreeText } from './saidValues.ts';
import { isCorrection, withoutCorrectionWords } from './textCorrections.ts';

const addressName = 'Address';
const cityName = 'City';
const countyName = 'State';
const streetName = 'Address1';

/** Matches the street and town in "Moyne Ices, 12 Main Street, Cahir". */
const streetPattern =
  /^,\s*((?:\d+\p{L}?,? )?[\p{L}\d’' -]*\b(?:street|st|road|rd|avenue|lane|square|quay|park|estate|terrace|row|drive|centre|center))\.?,\s*(\p{L}[\p{L}’'-]+(?: \p{Lu}[\p{L}’'-]+)*)(?=[\s,.;]|$)/iu;

/**
 * Matches the town after the name of a new company, as in "Moyne Ices in Cork", "Moyne Ices, Cork" or "Moyne Ices
 * (Cork)".
 */
const townPattern =
  /^(?<before>[\s,;.]*(?:(?:who|they|it|which)(?:['’](?:re|s)| are| is) )?(?:based |located )?(?<preposition>in |from |near |\()?)(?<town>(?:Co\.? |County )?\p{Lu}[\p{L}’'-]+(?: \p{Lu}[\p{L}’'-]+)*|(?<=\b(?:in|near) )\p{Ll}+(?=[\s.,]*$|,| (?:county|co|phone|mobile|number|tel|email|call|contact|type|industry|they|he|she|who|it|and|in|with|for|\d)))(?=[\s,.;!)]|$)/u;

/** Whether other accounts are in a town. */
async function isTown(name: string): Promise<boolean> {
  const { rows } = await search({ resource: 'accounts', words: name, limit: 25 });
  return rows.some((account) => account.get(cityName) === name);
}

/**
 * Returns the words before a town in a dictated name such as "Glenview Dairies Cork". Undefined if it doesn't end with
 * a town.
 */
async function findNameBeforeTown(name: string): Promise<string | undefined> {
  const [, firstWords, town = ''] = /^(.+ .+(?<!\b(?:of|and))) (\S+)$/i.exec(name) ?? [];
  return firstWords && (await isTown(town)) ? firstWords : undefined;
}

/**
 * Adds an address with the town that the user has said to a new account. Returns the analysis without the town. Without
 * a preposition, only names of places with other accounts are towns.
 */
export async function fillTown(row: Row, answer: IBotResponse): Promise<IBotResponse> {
  const name = String(row.getPrimaryDisplayAttributeName() ?? '');
  const type = row.getDefinition().getTypeDefinition();
  const isOwnField = type.getAttribute(cityName)?.updatable === true;
  const hasAddress = type.children.get(addressName)?.getAttribute(cityName) !== undefined;
  const start = answer.query.toLowerCase().indexOf(name.toLowerCase());
  if (!name || start < 0 || !(isOwnField || hasAddress)) return answer;
  const putTown = (town: string, county?: string) => {
    const address = isOwnField ? undefined : row.getChildRow(addressName, row.addNewChildRow(addressName));
    if (isOwnField) row.put(cityName, town);
    else if (address) Object.assign(address, { [cityName]: town }, county && { [countyName]: county });
  };
  const nameEnd = start + name.length;
  const [place = '', street = '', townAfterStreet = ''] = streetPattern.exec(answer.query.slice(nameEnd)) ?? [];
  if (street && hasAddress && !isOwnField) {
    const address = row.getChildRow(addressName, row.addNewChildRow(addressName));
    Object.assign(Object(address), { [streetName]: street, [cityName]: capitalizeName(townAfterStreet) });
    return withoutWords(answer, nameEnd, nameEnd + place.length);
  }
  const { before = '', preposition, town } = townPattern.exec(answer.query.slice(nameEnd))?.groups ?? {};
  if (!town) {
    const isDictated = answer.query.slice(start, nameEnd) !== name;
    const firstWords = isDictated ? await findNameBeforeTown(name) : undefined;
    const nameField = type.displayAttributes[0]?.id;
    if (!firstWords || !nameField) return answer;
    row.put(nameField, firstWords);
    putTown(name.slice(firstWords.length + 1));
    return answer;
  }
  const townEnd = nameEnd + before.length + town.length;
  const isInCounty = /^,? (?:county|co\.?) \p{L}/iu.test(answer.query.slice(townEnd));
  if (!preposition && !isInCounty && !(await findAccountsIn(town))) return answer;
  const hasCounty = type.children.get(addressName)?.getAttribute(countyName) !== undefined;
  // "In Lisdoonvarna, County Clare"
  const [words = '', county] = (hasCounty && /^,? (?:county|co\.?) (\p{L}+)/iu.exec(answer.query.slice(townEnd))) || [];
  putTown(capitalizeName(town), county && capitalizeName(county));
  return withoutWords(answer, nameEnd, townEnd + words.length);
}

/**
 * Replaces the town of a new company after "no, it's in Cahir" or "Cahir, not Cork". Returns false for other replies.
 */
export async function replaceTown(row: Row, { spokenQuery, query }: IBotResponse): Promise<boolean> {
  const canHaveAddress =
    row._getResourceName() === 'accounts' && row.getDefinition().getTypeDefinition().children.has(addressName);
  const reply = (spokenQuery ?? query).trim();
  const [, preposition, name = '', rejected = ''] =
    /^(?:(?:it|that|they)['’]?(?:s| is|re| are) )?(?:actually )?(?:based |located )?(in )?(\p{L}[\p{L}’'-]+(?: \p{L}[\p{L}’'-]+)?)(?:[\s,]+not (?:in )?(\p{L}[\p{L} ’'-]+))?$/iu.exec(
      withoutCorrectionWords(reply),
    ) ?? [];
  if (!name || !canHaveAddress) return false;
  const town = capitalizeName(name);
  // "No, Ennis" could also correct the name.
  const isCorrected = rejected ? rejected !== town : isCorrection(reply);
  if (!preposition && !(isCorrected && (await isTown(town)))) return false;
  const index = row.getChildRowCount(addressName) > 0 ? 0 : row.addNewChildRow(addressName);
  const address = row.getChildRow(addressName, index);
  if (!address) return false;
  address[cityName] = town;
  return true;
}

/**
 * Fills in the place of an appointment in "a meeting with Liam Kowalska in Kinsale". The town only seems to belong to
 * the customer, because it's also in the company's name.
 */
export async function fillPlace(row: Row, answer: IBotResponse): Promise<void> {
  const type = row.getDefinition().getTypeDefinition();
  const place = (await createFieldFinder(row, (name) => type.getAttribute(name)?.updatable === true))('Location');
  if (!place || row.get(place) || !hasCustomer(row)) return;
  const textStart = findFreeText(answer.query);
  const town = matchesOf(constructBotEntities(answer, true), BotEntity.VK_RECORD_NAME)
    .filter(({ beginOffset }) => beginOffset < textStart && /\bin $/i.test(answer.query.slice(0, beginOffset)))
    .map(({ originalString }) => originalString.trim())
    .find((name) => /^\p{L}+$/u.test(name));
  if (town && (await findAccountsIn(town))) row.put(place, capitalizeName(town));
}
