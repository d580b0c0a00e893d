import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { isObject } from '../../runtime/isObject.ts';
import type { EntityValue, FullMatch, IBotResponse } from '../contract/botResponse.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { type BotEntityMap, getEntityMapping } from '../language/entityMap.ts';
import { BotLovProvider, matchLOVValue } from '../language/lovs.ts';
import { escapePattern, singularOf } from '../language/phrases.ts';

const { VK_RECORD_NAME, VK_STANDARD_FIELDS, VK_STANDARD_OBJECT_ENTITY, FIELD_VALUE_ENTITY, STOPWORDS_ENTITY } =
  BotEntity;

/** A field with a list of values, and the service's word for it, such as "Status". */
interface Choice {
  readonly word: string;
  readonly attribute: string;
}

async function findChoices(resource: string, map: BotEntityMap): Promise<readonly Choice[]> {
  const type = (await MetadataProvider.getInstance()).findType(resource);
  const fields = Object.entries(getEntityMapping(VK_STANDARD_FIELDS, resource, map)?.values ?? {});
  return fields.flatMap(([word, { key }]) => (key && type?.getAttribute(key)?.lov ? [{ word, attribute: key }] : []));
}

function setMatches(answer: IBotResponse, entity: string, matches: readonly FullMatch[]): void {
  const isValue = (value: unknown): value is EntityValue => value !== undefined;
  answer.fullEntityMatches[entity] = [...matches];
  answer.entityMatches[entity] = matches.map(({ value }) => value).filter(isValue);
}

/**
 * Returns the value in the user's word for the type, such as "prospects" for accounts. New records also have the value
 * in "site visit" or "meeting". In searches, "meetings" means all records of the type.
 */
async function findValueInType(
  answer: IBotResponse,
  resource: string,
  choices: readonly Choice[],
  map: BotEntityMap,
  isNew: boolean,
): Promise<FullMatch | undefined> {
  const matches = answer.fullEntityMatches[VK_STANDARD_OBJECT_ENTITY]?.filter(({ value }) => value === resource) ?? [];
  // In "a new account Clare Cider, customer" and "which accounts are prospects", only the second word is a value.
  for (const match of matches) {
    const value = await readValueInType(answer.query, match, choices, map, isNew);
    if (value) return value;
  }
  return undefined;
}

async function readValueInType(
  query: string,
  match: FullMatch,
  choices: readonly Choice[],
  map: BotEntityMap,
  isNew: boolean,
): Promise<FullMatch | undefined> {
  const word = match.originalString.toLowerCase();
  if (!isNew && map.entitySynonyms?.[String(match.value)]?.includes(word)) return undefined;
  // "The customer Nenagh Meats" can be a prospect, and "the team call" a meeting.
  const isSingle =
    singularOf(word) === word && /\b(?:the|my|our)\s+(?:\S+\s+){0,3}$/i.test(query.slice(0, match.beginOffset));
  if (!isNew && isSingle) return undefined;
  const [description] = (isNew && /[\p{L}-]+\s+$/u.exec(query.slice(0, match.beginOffset))) || [''];
  for (const { attribute } of choices) {
    const list = await BotLovProvider.getInstance().getLov(String(match.value), attribute);
    for (const before of new Set([description, ''])) {
      // "Call reports" aren't only about calls, but a new one is.
      const text = `${before.toLowerCase()}${isNew ? singularOf(word).replace(/ report$/, '') : singularOf(word)}`;
      const entry = list.find(({ Meaning }) => String(Meaning).toLowerCase() === text);
      if (!entry) continue;
      const value = { attribute, code: entry.LookupCode };
      const beginOffset = match.beginOffset - before.length;
      const originalString = query.slice(beginOffset, match.endOffset);
      return { ...match, entityName: FIELD_VALUE_ENTITY, value, beginOffset, originalString };
    }
  }
  return undefined;
}

const withoutSpaces = (text: unknown) =>
  String(text)
    .toLowerCase()
    .replace(/[\s-]+/g, '');
const countWords = (text: unknown) => String(text).split(/[\s-]+/).length;

/**
 * Whether a text is the verb of a value. "Cancel that one" and "convert the lead" don't ask for records that already
 * are.
 */
const isVerbOf = (text: string, meaning: unknown): boolean =>
  new RegExp(`^${escapePattern(text)}l?e?d$`, 'i').test(String(meaning));

/**
 * Returns the code of the value that the text means. Allows misspelled values if `canBeMisspelled` is true. Names of
 * records can resemble values: "Lee Bakery" isn't the industry "Bakery". With `isDescription`, the text isn't a code,
 * since the "service" in "a service contract" isn't the source with this code.
 */
async function findCode(
  resource: string,
  attribute: string,
  text: string,
  canBeMisspelled: boolean,
  isDescription: boolean,
): Promise<unknown> {
  const list = await BotLovProvider.getInstance().getLov(resource, attribute);
  const texts = [text, singularOf(text)].map(withoutSpaces);
  const isSame = (value: unknown) => texts.includes(withoutSpaces(value));
  // The "3" in "next 3 appointments" isn't a priority.
  const canBeCode = /\p{L}/u.test(text) && !isDescription;
  const entry = list.find(
    ({ LookupCode, Meaning }) => Meaning && ((canBeCode && isSame(LookupCode)) || isSame(Meaning)),
  );
  if (entry || !canBeMisspelled) return entry?.LookupCode;
  const code = await matchLOVValue(resource, text, attribute);
  const similarEntry = list.find(({ LookupCode }) => LookupCode === code);
  // "Started" is the opposite of "Not started".
  const isOpposite = /^not /i.test(String(similarEntry?.Meaning)) && !/^not\b/i.test(text);
  if (!similarEntry || isOpposite || isVerbOf(text, similarEntry.Meaning)) return undefined;
  return countWords(text) <= countWords(similarEntry.Meaning) ? code : undefined;
}

/** Whether an utterance describes companies without the word "accounts", as in "dairies in Tipperary". */
export async function describesCompanies(answer: IBotResponse, map: BotEntityMap): Promise<boolean> {
  const [business, place] = answer.fullEntityMatches[VK_RECORD_NAME] ?? [];
  const between = business && place && answer.query.slice(business.endOffset, place.beginOffset);
  if (!between || !/^\p{Ll}+$/u.test(business.originalString) || !/^ (?:in|near|around) (?:the )?$/i.test(between))
    return false;
  const industry = (await findChoices('accounts', map)).find(({ word }) => word === 'Industry');
  if (!industry) return false;
  return (await findCode('accounts', industry.attribute, business.originalString, false, false)) !== undefined;
}

/**
 * Finds field values that the service took for names, such as "lost" in "my lost deals" or "high" in "tasks with high
 * priority". Turns them into entities of their own. "Priority" is then no longer a field that the user asks about.
 * `isName` is only given for new records. Matches for which it returns true are ignored.
 */
export async function recognizeFieldValues(
  answer: IBotResponse,
  resource: string,
  map: BotEntityMap,
  isName?: (match: FullMatch) => boolean,
): Promise<void> {
  const choices = await findChoices(resource, map);
  const valueInType = await findValueInType(answer, resource, choices, map, isName !== undefined);
  const isInType = ({ beginOffset }: FullMatch) =>
    valueInType !== undefined && valueInType.beginOffset <= beginOffset && beginOffset < valueInType.endOffset;
  const allNames = (answer.fullEntityMatches[VK_RECORD_NAME] ?? []).filter((match) => !isInType(match));
  const names = allNames.filter((match) => !isName?.(match) || match.originalString.includes(','));
  if (names.length === 0 && !valueInType) return;
  const spokenFields = answer.fullEntityMatches[VK_STANDARD_FIELDS] ?? [];
  const types = answer.fullEntityMatches[VK_STANDARD_OBJECT_ENTITY] ?? [];
  const namedChoices = choices.filter(({ word }) => spokenFields.some(({ value }) => value === word));
  const usedWords = new Set<unknown>();
  // In "won deals at proposal stage", only "proposal" is a stage.
  const isNextToField = ({ beginOffset, endOffset }: FullMatch) =>
    spokenFields.some((field) => {
      const between =
        field.beginOffset < beginOffset
          ? answer.query.slice(field.endOffset, beginOffset)
          : answer.query.slice(endOffset, field.beginOffset);
      return /^\W*(?:(?:is|of|the|in|at)\W+)*$/i.test(between);
    });
  const hasOneNextToField = names.some(isNextToField);
  const findValue = async (text: string, name: FullMatch, isDescription = false) => {
    const isNamed = namedChoices.length > 0 && (!hasOneNextToField || isNextToField(name));
    const canBeMisspelled = isNamed || !/\p{Lu}/u.test(text);
    for (const { word, attribute } of isNamed ? namedChoices : choices) {
      // A "follow-up call" is a call.
      if (isObject(valueInType?.value) && valueInType.value.attribute === attribute) continue;
      const code = await findCode(resource, attribute, text, canBeMisspelled, isDescription);
      if (code === undefined) continue;
      usedWords.add(word);
      return { attribute, code };
    }
    return undefined;
  };
  /** Separates the value in "Ice for Salthill, hot" from the name. */
  const splitName = async (name: FullMatch): Promise<readonly FullMatch[]> => {
    const parts = [...name.originalString.matchAll(/[^,\s][^,]*/g)].map(({ 0: words, index }) => ({
      ...name,
      value: words,
      originalString: words,
      beginOffset: name.beginOffset + index,
      endOffset: name.beginOffset + index + words.length,
    }));
    const found = parts.length > 1 ? await Promise.all(parts.map((part) => findValue(part.originalString, part))) : [];
    return found.some((value) => value !== undefined) ? parts : [name];
  };
  const values = valueInType ? [valueInType] : [];
  const otherNames = allNames.filter((match) => !names.includes(match));
  for (const name of (await Promise.all(names.map(splitName))).flat()) {
    if (isName?.(name)) {
      otherNames.push(name);
      continue;
    }
    const { originalString: words, beginOffset } = name;
    const wholeValue = await findValue(typeof name.value === 'string' ? name.value : words, name);
    if (wholeValue) {
      values.push({ ...name, entityName: FIELD_VALUE_ENTITY, value: wholeValue });
      continue;
    }
    // In "hot qualified compressor leads", only the first words are values. With a capital, they would be part of the
    // name.
    let rest = words;
    const getOffset = () => beginOffset + words.length - rest.length;
    for (;;) {
      const [start = '', firstWord = rest] = /^(\p{Ll}+)\s+/u.exec(rest) ?? [];
      const value = start || rest !== words ? await findValue(firstWord, name, Boolean(isName && start)) : undefined;
      if (!value) break;
      const [from, to] = [getOffset(), getOffset() + firstWord.length];
      values.push({
        ...name,
        entityName: FIELD_VALUE_ENTITY,
        value,
        originalString: firstWord,
        beginOffset: from,
        endOffset: to,
      });
      rest = start ? rest.slice(start.length) : '';
      if (!rest) break;
    }
    // In "Bandon won deals" and "is the deal with Bandon Distillery won", the last word is a value.
    const isQuestion = /^(?:is|are|was|were|has|have)\b/i.test(answer.query.trim());
    const isBeforeType = types.some(
      ({ beginOffset, originalString }) =>
        /^ (?:open )?$/i.test(answer.query.slice(name.endOffset, beginOffset)) &&
        singularOf(originalString) !== originalString,
    );
    const hasLastValue = !isName && (isQuestion || isBeforeType);
    const [end = '', lastWord = ''] = (hasLastValue && /(?<=\p{L}.*)\s+(\p{Ll}+)$/u.exec(rest)) || [];
    const lastValue = lastWord ? await findValue(lastWord, name) : undefined;
    if (lastValue) {
      const to = getOffset() + rest.length;
      const from = to - lastWord.length;
      const position = { originalString: lastWord, beginOffset: from, endOffset: to };
      values.push({ ...name, entityName: FIELD_VALUE_ENTITY, value: lastValue, ...position });
      otherNames.push({
        ...name,
        value: rest.slice(0, -end.length),
        originalString: rest.slice(0, -end.length),
        beginOffset: getOffset(),
        endOffset: to - end.length,
      });
      continue;
    }
    if (rest) otherNames.push({ ...name, value: rest, originalString: rest, beginOffset: getOffset() });
  }
  if (values.length === 0) return;
  setMatches(answer, FIELD_VALUE_ENTITY, values);
  setMatches(answer, VK_RECORD_NAME, otherNames);
  const isUsed = ({ value }: FullMatch) => usedWords.has(value);
  setMatches(
    answer,
    VK_STANDARD_FIELDS,
    spokenFields.filter((match) => !isUsed(match)),
  );
  // Otherwise, a search could look for the word "priority".
  setMatches(answer, STOPWORDS_ENTITY, [
    ...(answer.fullEntityMatches[STOPWORDS_ENTITY] ?? []),
    ...spokenFields.filter(isUsed).map((match) => ({ ...match, value: match.originalString })),
  ]);
}
