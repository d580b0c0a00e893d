import { toPlainName } from '../findByName.ts';
import { pick } from '../query/fields.ts';
import type { Records } from '../records.ts';
import { isJsonObject, type Json, type JsonObject } from '../route.ts';

const maxDuplicates = 10;

/** Attributes that identify a person or a company. */
const identifyingAttributes = /^(OrganizationName|.*EmailAddress|.*(Phone|Mobile)Number)$/;

/** Digits of a phone number without its prefixes. Shorter ones, such as an extension, must be equal. */
const shortestPhoneNumber = 7;

/** Parts of a name, which identify a person only together: too many people share one of them. */
const firstOrLastName = /^(Person)?(First|Last)Name$/;

/**
 * Whether two values are spelled the same. One of two phone numbers may lack the country's prefix, as in 087 123 4567 and
 * +353 87 123 4567.
 */
function isSameName(name: string, value: Json | undefined, other: Json | undefined): boolean {
  const [one = '', another = ''] = [value, other].map((each) => toPlainName(name, each));
  if (!/Number$/.test(name)) return one === another;
  const [longer = '', shorter = ''] = [one, another]
    .map((each) => each.replace(/\D/g, '').replace(/^0+/, ''))
    .sort((a, b) => b.length - a.length);
  return shorter.length >= shortestPhoneNumber ? longer.endsWith(shorter) : longer === shorter;
}

/** Returns records that share identifying attributes with the given one, the most similar first. */
export function findDuplicates(records: Records, body: JsonObject): JsonObject {
  const [newRecord = {}] = Object.values(body).filter(isJsonObject);
  const names = Object.keys(newRecord).filter((name) => toPlainName(name, newRecord[name]) !== '');
  const identifyingGroups = [
    ...names.filter((name) => identifyingAttributes.test(name)).map((name) => [name]),
    names.filter((name) => firstOrLastName.test(name)),
  ].filter((group) => group.length > 0);
  const matches = records.all.flatMap((record) => {
    const matchingGroups = identifyingGroups.filter((group) =>
      group.every((name) => isSameName(name, record[name], newRecord[name])),
    );
    if (matchingGroups.length === 0) return [];
    return {
      ...pick(record, undefined),
      MatchScore: Math.round((100 * matchingGroups.length) / identifyingGroups.length),
    };
  });
  return { result: matches.sort((one, other) => other.MatchScore - one.MatchScore).slice(0, maxDuplicates) };
}
