import { type Json, type JsonObject, Refusal } from '../../route.ts';
import { foldText, toPlainMarks } from '../../toPlainMarks.ts';
import { parseCriterion } from './criteria.ts';
import type { Entity } from './entity.ts';
import { distanceFrom, objectsOf, toComparable, toNumber } from './values.ts';

/** A found record, and how well it matches the keywords. */
export interface Hit {
  readonly entity: Entity;
  readonly record: JsonObject;
  readonly score: number;
}

/** Returns the other spelling of a name: "Mueller" for "Müller", and "OBrien" for "O’Brien". */
const respell = (text: string) =>
  toPlainMarks(text.normalize('NFC').replace(/[äöüÄÖÜ]/g, (letter) => `${letter}e`)).replaceAll("'", '');

/** Folds a searched text, and adds its other spelling: "Müller" becomes "muller mueller". */
function foldSearched(text: string): string {
  const respelled = respell(text);
  return foldText(respelled === text ? text : `${text} ${respelled}`);
}

const joinDigits = (number: string) => number.replace(/\D+/g, '');

/** Words in company names that records may lack or write in another way, such as "&" for "and". */
const variableWord = /^(?:&|and|(?:ltd|limited|plc|llc|inc|gmbh|dac|clg)\.?)$/;

function splitWords(keywords: string): readonly string[] {
  const words = foldText(keywords)
    // Omits quotes and angle brackets around words, as in "Aoife Brennan <aoife@example.com>".
    .replace(/(?<!\S)["<]+|[">]+(?=[,;]*(?:\s|$))/g, ' ')
    // Records may contain a phone number with the country's code, and users may dial it with a zero instead, or vice
    // versa.
    .replace(/(?<!\S)\(?(?:(?:\+|00)(?:[ ()/.-]*\d){3}|0)((?:[ ()/.-]*\d){6,})(?!\S)/g, (_, number: string) =>
      joinDigits(number),
    )
    .replace(/(?<!\S)\(?\d(?:[ ()/.-]*\d){6,}(?!\S)/g, joinDigits)
    // Omits commas after words, as in "Brennan, Aoife".
    .split(/[,;]*\s+|[,;]+$/)
    .filter(Boolean);
  const distinctiveWords = words.filter((word) => !variableWord.test(word));
  return distinctiveWords.length > 0 ? distinctiveWords : words;
}

/**
 * Returns the records that meet the criteria and contain each keyword. Characters in keywords have no special meaning.
 */
export function findHits(entity: Entity, { q, keywords, keywordsFields }: JsonObject): Hit[] {
  const words = splitWords(String(keywords ?? ''));
  const respelledWords = splitWords(respell(String(keywords ?? '')));
  const fields = entity.seed.keywordFields
    .filter((name) => !Array.isArray(keywordsFields) || keywordsFields.includes(name))
    .map((name) => entity.field(name));
  return entity.all.filter(parseCriterion(q, entity)).flatMap((record) => {
    const texts = words.length > 0 ? fields.map((field) => foldSearched(field.valuesOf(record).join(' '))) : [];
    const scores = words.map((word, at) =>
      Math.max(...[word, respelledWords[at] ?? word].map((each) => scoreOf(each, texts))),
    );
    return scores.includes(0) ? [] : [{ entity, record, score: scores.reduce((sum, each) => sum + each, 0) }];
  });
}

/**
 * Matches at the beginning of a record's name score highest, those elsewhere in the name lower, and those in other
 * fields lowest. Long numbers also match phone numbers with separators.
 */
function scoreOf(word: string, texts: readonly string[]): number {
  const toSearched = (text: string) => (/^\+?\d{5,}$/.test(word) ? text.replace(/\(0\)|[ ()/.-]/g, '') : text);
  const [name = '', ...others] = texts.map(toSearched);
  if (name.includes(word)) return name.startsWith(word) ? 3 : 2;
  return others.some((text) => text.includes(word)) ? 1 : 0;
}

const collator = new Intl.Collator('en', { sensitivity: 'accent' });

type SortKey = string | number | undefined;

/** Missing values come last in both directions, so that tasks without a due date come after overdue ones. */
function compareKeys(one: SortKey, other: SortKey, sign: number): number {
  if (one === undefined || other === undefined) return Number(one === undefined) - Number(other === undefined);
  return sign * (typeof one === 'number' ? one - Number(other) : collator.compare(one, String(other)));
}

function sortKeyOf(entry: JsonObject, { entity, record, score }: Hit): SortKey {
  if (entry.attribute === '_score') return score;
  const field = entity.field(entry.attribute);
  const [value] = field.valuesOf(record);
  if (field.meanings && value !== undefined) {
    // The first code of a list is the highest: hot leads come before cool ones in descending order, which users get
    // first.
    const codes = Object.keys(field.meanings);
    return -(codes.includes(String(value)) ? codes.indexOf(String(value)) : codes.length);
  }
  if (field.kind === 'Currency' && value !== undefined) return toNumber(value, field, record);
  if (entry.latitude === undefined) return value === undefined ? undefined : toComparable(value, field.kind);
  return value === undefined ? Number.MAX_VALUE : distanceFrom(entry)(value);
}

/** Sorts by the given entries, then by how well the records match the keywords. */
export function sortHits(hits: readonly Hit[], sort: Json | undefined): readonly Hit[] {
  const entries = [...objectsOf(sort), { attribute: '_score', direction: 'descending' }];
  const signs = entries.map(({ direction = 'ascending' }) => {
    if (direction === 'ascending' || direction === 'descending') return direction === 'ascending' ? 1 : -1;
    throw new Refusal(400, `There is no direction ${JSON.stringify(direction)}`);
  });
  return hits
    .map((hit) => ({ hit, keys: entries.map((entry) => sortKeyOf(entry, hit)) }))
    .sort((one, other) => signs.map((sign, at) => compareKeys(one.keys[at], other.keys[at], sign)).find(Boolean) ?? 0)
    .map(({ hit }) => hit);
}
