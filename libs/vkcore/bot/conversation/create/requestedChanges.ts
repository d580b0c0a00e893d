import type { Row } from '../../../model/row.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { BotMultiRowContextHandler } from '../../context/multiRowContext.ts';
import { BotQueryRequest } from '../../contract/botQueryRequest.ts';
import type { IBotResponse } from '../../contract/botResponse.ts';
import { BotEntity } from '../../contract/vocabulary.ts';
import { constructBotEntities, matchesOf, valuesOf, withoutWords } from '../../language/entities.ts';
import { getEntityMapping, loadEntityMap } from '../../language/entityMap.ts';
import { describesSomething } from '../../language/ignoredWords.ts';
import { BotLovProvider } from '../../language/lovs.ts';
import { isMobileNumber } from '../../language/mobileNumbers.ts';
import { fieldsOf } from '../../language/objectMatches.ts';
import { formatData } from '../../language/params.ts';
import { capitalize, capitalizeWords, hasWordStart, isOtherSpelling, removePhrases } from '../../language/phrases.ts';
import { resolveAttribute } from '../../transform/attributes.ts';
import { readParams } from '../../transform/params.ts';
import { findNewTitle } from '../../transform/selection.ts';
import { runChangeScripts } from './changeScripts.ts';
import type { CreateField } from './createFields.ts';
import { BotCreateConversationHandler } from './createHandler.ts';
import { isValid, readValue } from './readValue.ts';
import { findMainDate, readNewDates } from './saidValues.ts';
import { findOtherSpelling } from './spelling.ts';

const { DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY, NUMBER_ENTITY, VK_STANDARD_FIELDS } = BotEntity;

/**
 * Finds the new value in "change the subject to Call Mary", "mark it as complete" or "her number is 087 123 4567 now".
 */
const newValuePattern =
  /(?:\s(?:to|as|is(?: now)?)|\b(?:make|mark) (?:it|this|that)(?! as\b))\s+(\S.*?)(?:\s+now(?<=\sis\s.*))?[.!]*$/i;

/** Finds the new values in "no, Friday, and high priority". */
const correctedValuePattern = /^\s*(?:no|nope|nah|sorry|actually|wait)[\s,.!–-]+(\S.*?)[.!]*$/i;

/** Returns the user's words for the new value in a change. */
export const findNewValue = (query: string): string | undefined =>
  (newValuePattern.exec(query) ?? correctedValuePattern.exec(query))?.[1];

type NewValue = readonly [name: string, value: unknown];

/** Returns the field whose list of values contains the text, such as the status for "won" or "the won status". */
export async function findByMeaning(
  resource: string,
  text: string,
  fields: readonly CreateField[],
): Promise<NewValue | undefined> {
  for (const { name, label, isLov, targetEntity } of fields) {
    if (!isLov || targetEntity) continue;
    const meaning = removePhrases(text, ['the', label]).toLowerCase().replace(/^an? /, '');
    const list = await BotLovProvider.getInstance().getLov(resource, name);
    // "Completed" means the status "Complete".
    const entry =
      list.find(({ Meaning }) => String(Meaning).toLowerCase() === meaning) ??
      list.find(({ Meaning }) => `${String(Meaning).toLowerCase()}d` === meaning);
    if (entry?.LookupCode !== undefined) return [name, entry.LookupCode];
  }
  return undefined;
}

/** Returns the reason that "lost, to a competitor" gives for the new status. */
async function findDependentValue(
  row: Row,
  text: string,
  fields: readonly CreateField[],
): Promise<NewValue | undefined> {
  const lists = BotLovProvider.getInstance();
  const words = (text.match(/\p{L}+/gu) ?? []).filter(describesSomething);
  for (const { name, isLov, targetEntity } of fields) {
    if (!isLov || targetEntity || !(await lists.isDependent(row._getResourceName(), name))) continue;
    const values = await lists.getLovOf(row, name);
    const found = values.filter(({ Meaning }) => words.every((word) => hasWordStart(String(Meaning), word)));
    const code = found.length === 1 && words.length > 0 ? found[0]?.LookupCode : undefined;
    if (code !== undefined) return [name, code];
  }
  return undefined;
}

/**
 * Returns the field and value that a condition in the utterance requires. For example, "done" in "mark it as done"
 * means the status of completed tasks.
 */
async function findByCondition(
  resource: string,
  answer: IBotResponse,
  hasField: (name: string) => boolean,
): Promise<NewValue | undefined> {
  const request = Object.assign(new BotQueryRequest(), { resource, utterance: answer.query });
  const conditions = await readParams(constructBotEntities(answer, true), request, await loadEntityMap());
  const condition = conditions.find(({ id, operator }) => operator === 'equals' && hasField(id));
  return condition && [condition.id, condition.value];
}

/**
 * Returns 65,000 for "sorry, it's 65" after an amount of 62,000. Amounts with a unit or currency are exact, and so are
 * those that replace a small one. "5k more" and "10% more" are added to the earlier amount.
 */
export function toNewAmount(value: unknown, earlier: unknown, query: string): unknown {
  const [amount, earlierAmount] = [Number(value), Number(earlier)];
  const [direction] = /\b(?:more|less)(?=[\s.!]*(?:$|,))/i.exec(query) ?? [];
  if (direction) {
    const isPercentage = /(?:%|\bper ?cent) (?:more|less)[\s.!]*(?:$|,)/i.test(query);
    const difference = isPercentage ? Math.round(earlierAmount * amount) / 100 : amount;
    // Without an earlier amount, nothing can be taken off.
    if (!(earlierAmount > 0)) return direction.toLowerCase() === 'more' && !isPercentage ? amount : earlier;
    return direction.toLowerCase() === 'more' ? earlierAmount + difference : Math.max(0, earlierAmount - difference);
  }
  const isShort = amount > 0 && amount < 1000 && earlierAmount >= 1000 && earlierAmount / amount >= 100;
  const isExact = /[€$£]|\b(?:euros?|eur|dollars?|usd|pounds?|gbp|quid|cents?|hundred|only|percent|per cent)\b|%/i.test(
    query,
  );
  if (!isShort || isExact) return value;
  // After 1.5 million, "make it two and a half" means millions.
  const distanceOf = (factor: number) => Math.abs(Math.log((amount * factor) / earlierAmount));
  return amount * (distanceOf(1e6) < distanceOf(1000) ? 1e6 : 1000);
}

/** Matches the second change in "push it to Monday and make it low priority". */
const nextChangePattern = /\s+and (?:make|set|mark|move|push|change) (?:it|this|that)\b/gi;

/**
 * Matches the second request in "mark it as done and add one to ring Pat on Monday". Its day isn't that of the change.
 */
const nextRequestPattern =
  /(?:,| and| then)+ ((?:add|create|make|put in|book|schedule|log|set up) (?:an?|another|one)\b.*|remind me\b.*|(?<!\b(?:subject|name|call it)\b.*)(?:text|message|e-?mail|ring|call|tell|let) (?!it\b)\p{L}+.*)$/isu;

/** Returns the second request in "cancel it and tell Orla". */
export const findNextRequest = ({ spokenQuery, query }: IBotResponse): string | undefined =>
  nextRequestPattern.exec(spokenQuery ?? query)?.[1];

/** Separates the changes in "change the amount to 50k and the stage to proposal". */
function splitChanges(answer: IBotResponse): readonly IBotResponse[] {
  const { query } = answer;
  const starts = matchesOf(constructBotEntities(answer, true), VK_STANDARD_FIELDS).flatMap(
    ({ beginOffset, endOffset }) => {
      const [connection] = /\s+and (?:\S+ )?$/i.exec(query.slice(0, beginOffset)) ?? [];
      return connection && /^ to\b/i.test(query.slice(endOffset)) ? [beginOffset - connection.length] : [];
    },
  );
  starts.push(...[...query.matchAll(nextChangePattern)].map(({ index }) => index));
  const limits = [0, ...starts.sort((one, other) => one - other), query.length];
  return limits.slice(1).map((to, index) => {
    const from = limits[index] ?? 0;
    return withoutWords(withoutWords(answer, to, query.length), 0, from);
  });
}

/**
 * Applies a request such as "change the subject to Call Mary" or "make it Friday" to a record. Returns false if the
 * request has no new value for any of the fields. Rejects if a script refuses the change.
 */
export async function applyRequestedChange(
  row: Row,
  wholeAnswer: IBotResponse,
  fields: readonly CreateField[],
): Promise<boolean> {
  const next = nextRequestPattern.exec(wholeAnswer.query);
  const first = next ? withoutWords(wholeAnswer, next.index, wholeAnswer.query.length) : wholeAnswer;
  const answer = { ...first, query: first.query.trimEnd() };
  const [, words = ''] = next ?? [];
  if (words) {
    const omission = { entity: BotEntity.VK_RECORD_NAME, words, value: words };
    BotCreateConversationHandler.getInstance().ignoreValues(row, [omission]);
  }
  const parts = splitChanges(answer);
  if (parts.length === 1) return applyChange(row, answer, fields);
  let isChanged = false;
  for (const part of parts) {
    if (await applyChange(row, part, fields)) isChanged = true;
    else {
      const words = part.query.trim().replace(/^and /i, '');
      BotCreateConversationHandler.getInstance().ignoreValues(row, [
        { entity: BotEntity.VK_RECORD_NAME, words, value: words },
      ]);
    }
  }
  return isChanged;
}

async function applyChange(row: Row, answer: IBotResponse, fields: readonly CreateField[]): Promise<boolean> {
  const resource = row._getResourceName();
  const hasField = (name: string) => fields.some((field) => field.name === name);
  const spelling = await findOtherSpelling(row, answer, hasField);
  if (spelling) {
    row.put(...spelling);
    return true;
  }
  const entities = constructBotEntities(answer, true);
  const newTitle = findNewTitle(answer.query);
  const spokenValue = newTitle ?? findNewValue(answer.query);
  // "Spelled with an I" isn't a name.
  const text = spokenValue && /^(?:spelled|spelt|written) with\b/i.test(spokenValue) ? undefined : spokenValue;
  const [spokenNumber] = valuesOf(entities, NUMBER_ENTITY);
  const isAmount = matchesOf(entities, NUMBER_ENTITY)[0]?.originalString === text?.trim();
  const isNumber = isAmount || /^\+?[\d\s.,()-]+$/.test(text?.trim() ?? '');
  const amount = isAmount && isObject(spokenNumber) ? Number(spokenNumber.number) : Number(text);
  // After "what's the probability", "make it 60" isn't about the amount. "Make it 250" is.
  const { lastField: askedField } = BotMultiRowContextHandler.getInstance();
  const lastField = askedField === 'WinProbability' && amount > 100 ? undefined : askedField;
  const map = await loadEntityMap();
  const isReplacing = /\b(?:change|update|set|correct) (?:it|that) to\b/i.test(answer.spokenQuery ?? answer.query);
  const askedName = isReplacing && askedField ? await resolveAttribute(askedField, resource, map) : undefined;
  // After "what's the credit limit", "raise it to 50k" is about the limit, even if the service takes it for an amount.
  const isAboutAsked =
    isNumber && /^(?:\P{L}*\p{L}+){1,4} (?:it|that) (?:up |down )?to\b/iu.test(answer.spokenQuery ?? '');
  const namedField = isAboutAsked && lastField ? lastField : fieldsOf(entities)[0];
  const spokenWord = newTitle ? 'Name' : (namedField ?? (isNumber ? lastField : undefined));
  // "His number is 087 999 1111" must not replace the number of his office.
  const isMobile =
    spokenWord === 'PhoneNumber' &&
    text !== undefined &&
    !/\b(?:office|work|landline|direct)\b/i.test(answer.spokenQuery ?? answer.query) &&
    (await isMobileNumber(text)) &&
    (await resolveAttribute('MobileNumber', resource, map)) !== undefined;
  const word = isMobile ? 'MobileNumber' : spokenWord;
  const name = text && word && (await resolveAttribute(word, resource, map));
  const field = fields.find((each) => each.name === name && !each.targetEntity);
  const changes: NewValue[] = [];
  const unclearPhrases: string[] = [];
  let hasNewDates = false;
  if (field && text && field.name !== (await findMainDate(row, hasField))) {
    // In "make it high priority", the value is "high".
    const fieldWords = field.isLov ? matchesOf(entities, VK_STANDARD_FIELDS) : [];
    const query = removePhrases(
      text,
      fieldWords.map(({ originalString }) => originalString),
    );
    // "They're a prospect, bakery" contains two values.
    const [first = '', ...others] = field.isLov ? (query || text).split(/\s*,\s*/) : [query || text];
    const value = await readValue(field, { ...answer, query: first }, resource, '');
    // "General manager" begins like the earlier job title.
    const earlier = String(row.get(field.name) ?? '');
    const isCapitalized = !field.isLov && (/^\p{Lu}/u.test(earlier) || (!earlier && word === 'JobTitle'));
    const isCompany = resource === 'accounts' && word === 'Name';
    const newValue =
      typeof value === 'string' && isCapitalized ? (isCompany ? capitalizeWords(value) : capitalize(value)) : value;
    if (newValue !== undefined && isValid(field, newValue)) {
      changes.push([field.name, newValue]);
      for (const words of others.filter(describesSomething)) {
        const found = await findByMeaning(resource, words, fields);
        if (found) changes.push(found);
        else unclearPhrases.push(words);
      }
    }
  }
  if (changes.length === 0) {
    const newDates = Object.entries(await readNewDates(row, answer, hasField));
    for (const [date, value] of newDates) row.put(date, value);
    hasNewDates = newDates.length > 0;
  }
  if (changes.length === 0 && text) {
    const dates = matchesOf(entities, DATE_ENTITY, DURATION_ENTITY, TIME_ENTITY);
    const amounts = matchesOf(entities, NUMBER_ENTITY);
    const otherValues = [...dates, ...amounts].map(({ originalString }) => originalString);
    // "Make it Friday and high priority" contains two changes.
    const otherWords = removePhrases(text, otherValues);
    const phrases = otherWords.split(/(?:\s+(?:for|at|on|by))?\s*(?:,|\band\b|$)\s*/i);
    // Users confuse similar fields, as in "change its stage to won".
    // The service knows other words for a value, such as "urgent" for a high priority.
    const names = matchesOf(entities, BotEntity.VK_RECORD_NAME);
    const meaningOf = (phrase: string) =>
      String(names.find(({ originalString }) => originalString === phrase)?.value ?? phrase);
    const spokenPhrases = phrases.filter(Boolean);
    const found = await Promise.all(spokenPhrases.map((phrase) => findByMeaning(resource, meaningOf(phrase), fields)));
    changes.push(...found.filter((each) => each !== undefined));
    // In "mark it as lost, too expensive", only the first part is a value.
    const others = spokenPhrases.filter((phrase, index) => !found[index] && describesSomething(phrase));
    if (changes.length > 0) unclearPhrases.push(...others);
    // In "make it Friday and urgent" and "move it to Friday with Marta", only the first part is a value.
    const [, lastPhrase] = /\b(?:and|with) (?!due\b|a half\b)((?:\p{L}+ ?){1,4})[.!]*$/iu.exec(otherWords) ?? [];
    if (hasNewDates && lastPhrase && describesSomething(lastPhrase) && found.at(-1) === undefined) {
      BotCreateConversationHandler.getInstance().ignoreValues(row, [
        { entity: BotEntity.VK_RECORD_NAME, words: lastPhrase.trim(), value: lastPhrase },
      ]);
    }
  }
  // "Make it 60 percent"
  const [, percentage] =
    /\b(\d{1,3})(?:\s?%|\s?per ?cent\b)(?! (?:more|less|off|discount|deposit))/i.exec(text ?? '') ?? [];
  const chance = percentage && (await resolveAttribute('WinProbability', resource, map));
  if (changes.length === 0 && chance && hasField(chance)) changes.push([chance, Number(percentage)]);
  // After a deal, the service takes the amount in "make it 18" for a time.
  const [, shortAmount] = /^\D{0,20}\b(\d{1,3}(?:\.\d)?)[\s.!]*$/.exec(answer.query) ?? [];
  if (changes.length === 0 && !hasNewDates && shortAmount) {
    const [amount] = getEntityMapping(NUMBER_ENTITY, resource, map)?.params ?? [];
    if (amount && hasField(amount.attribute) && Number(row.get(amount.attribute)) >= 1000)
      changes.push([amount.attribute, Number(shortAmount)]);
  }
  // "Change it to book site survey" after "what's the next step"
  const asked = fields.find(({ name }) => name === askedName);
  if (changes.length === 0 && !hasNewDates && text && asked?.type === 'string' && !asked.isLov && !asked.targetEntity)
    changes.push([asked.name, capitalize(text)]);
  // "No, Kowalsky with y"
  if (
    changes.length === 0 &&
    !hasNewDates &&
    /^\W*(?:no|nope|nah|sorry|actually|wait|i meant?)\b/i.test(answer.query)
  ) {
    for (const { originalString } of matchesOf(entities, BotEntity.VK_RECORD_NAME)) {
      const misspelled = fields.find((each) => isOtherSpelling(String(row.get(each.name) ?? ''), originalString));
      if (misspelled && !misspelled.isLov && !misspelled.targetEntity) changes.push([misspelled.name, originalString]);
    }
  }
  // "Mark it as won for 120k" contains two changes. The number in a new name isn't an amount.
  const isText = changes.some(([id]) => fields.some(({ name, isLov }) => name === id && !isLov));
  const hasAmount = matchesOf(entities, NUMBER_ENTITY).length > 0 && !isText;
  const isUnchanged = changes.length === 0 && !hasNewDates;
  // In "mark the overdue task as done", only "done" is the new value.
  const valueStart = newValuePattern.exec(answer.query)?.index ?? 0;
  const newValue = valueStart > 0 ? withoutWords(answer, 0, valueStart) : answer;
  const condition = isUnchanged || hasAmount ? await findByCondition(resource, newValue, hasField) : undefined;
  if (condition && !changes.some(([id]) => id === condition[0])) changes.push(condition);
  for (const [changedName, value] of changes) {
    const before = row.copy();
    const spokenValue = toNewAmount(value, row.get(changedName), answer.query);
    row.put(changedName, formatData(row.getDefinition().getTypeDefinition(), changedName, spokenValue));
    await runChangeScripts(row, before, changedName);
  }
  for (const words of unclearPhrases) {
    // The possible reasons depend on the new status.
    const reason = await findDependentValue(row, words, fields);
    if (reason) row.put(...reason);
    else
      BotCreateConversationHandler.getInstance().ignoreValues(row, [
        { entity: BotEntity.VK_RECORD_NAME, words, value: words },
      ]);
  }
  return hasNewDates || changes.length > 0;
}
