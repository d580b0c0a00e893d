/*
 * Turns a finder's name and its variables into a predicate for records, which must match all the
 * variables given. The name has to be known and the variables must be among its attributes,
 * otherwise a Refusal with status 400 is thrown before any record is checked.
 */
import { memberOf } from '../memberOf.ts';
import { type JsonObject, Refusal } from '../route.ts';
import { compare } from './compare.ts';
import type { Condition } from './condition.ts';

/** Attributes by which each finder can search, by the finder's name. */
export type Finders = Readonly<Record<string, readonly string[]>>;

/**
 * A value in double quotes may contain commas and escaped quotes. Others end at the next comma.
 */
const variablePattern = /\s*(\w+)=("(?:[^"\\]|\\.)*"|[^,]*)(?:,|$)/y;

function unquote(text: string): string {
  if (!text.startsWith('"')) return text;
  try {
    return String(JSON.parse(text));
  } catch {
    return text.slice(1, -1);
  }
}

/** Reads "LookupsByType;LookupType=STATUS,ParentCode=OPEN". Ignores variables without a value. */
export function parseFinder(text: string, finders: Finders): Condition {
  // The group keeps everything after the first semicolon, including further semicolons.
  const [name = '', variables = ''] = text.split(/;(.*)/s, 2);
  const searchableAttributes = memberOf(finders, name);
  if (!searchableAttributes) throw new Refusal(400, `There is no finder "${name}"`);
  const expectedValues: (readonly [string, string])[] = [];
  variablePattern.lastIndex = 0;
  while (variablePattern.lastIndex < variables.length) {
    const at = variablePattern.lastIndex;
    const [, attribute = '', value = ''] = variablePattern.exec(variables) ?? [];
    // Text that doesn't match leaves the attribute empty and is refused here too. Going on would
    // restart at 0, without end.
    if (!searchableAttributes.includes(attribute))
      throw new Refusal(400, `The finder "${name}" cannot read "${variables.slice(at)}"`);
    if (value !== '') expectedValues.push([attribute, unquote(value)]);
  }
  return (record: JsonObject) =>
    expectedValues.every(([attribute, value]) => {
      const actual = memberOf(record, attribute) ?? null;
      return actual !== null && compare(actual, value) === 0;
    });
}
