import { memberOf } from '../memberOf.ts';
import { type JsonObject, Refusal } from '../route.ts';
import { compare } from './compare.ts';
import type { Condition } from './condition.ts';

/** Attributes by which each finder can search, by the finder's name. */
export type Finders = Readonly<Record<string, readonly string[]>>;

const variable = /\s*(\w+)=("(?:[^"\\]|\\.)*"|[^,]*)(?:,|$)/y;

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
  const [name = '', rest = ''] = text.split(/;(.*)/s, 2);
  const known = memberOf(finders, name);
  if (!known) throw new Refusal(400, `There is no finder "${name}"`);
  const wanted: (readonly [string, string])[] = [];
  variable.lastIndex = 0;
  while (variable.lastIndex < rest.length) {
    const at = variable.lastIndex;
    const [, attribute = '', value = ''] = variable.exec(rest) ?? [];
    if (!known.includes(attribute)) throw new Refusal(400, `The finder "${name}" cannot read "${rest.slice(at)}"`);
    if (value !== '') wanted.push([attribute, unquote(value)]);
  }
  return (record: JsonObject) =>
    wanted.every(([attribute, value]) => {
      const actual = memberOf(record, attribute) ?? null;
      return actual !== null && compare(actual, value) === 0;
    });
}
