import type { JsonObject } from '../route.ts';

/** Names of the requested attributes. Undefined for all. */
type Names = ReadonlySet<string> | undefined;

export interface Fields {
  readonly ownAttributes: Names;
  /** Requested attributes of each requested child collection, by its name. "all" for all collections. */
  readonly children: ReadonlyMap<string, Names> | 'all';
}

const toNames = (text: string): Names => {
  const names = text.split(',').map((name) => name.trim());
  return names.includes('*') ? undefined : new Set(names);
};

/**
 * Reads the parameter `fields`, such as "A,B;Note:Text,Author", and `expand`, such as "Note,Address" or "all", which
 * adds whole child collections.
 */
export function parseFields(query: URLSearchParams): Fields {
  const expand = query.get('expand');
  const [own, ...children] = (query.get('fields') ?? '*').split(';');
  if (expand === 'all') return { ownAttributes: toNames(own ?? '*'), children: 'all' };
  return {
    ownAttributes: toNames(own ?? '*'),
    children: new Map([
      ...(expand?.split(',') ?? []).map((name) => [name.trim(), undefined] as const),
      ...children.map((child) => {
        const [name = '', fields = '*'] = child.split(':');
        return [name.trim(), toNames(fields)] as const;
      }),
    ]),
  };
}

export const pick = (record: JsonObject, names: Names): JsonObject =>
  Object.fromEntries(
    Object.entries(record).filter(([name, value]) => !Array.isArray(value) && (names === undefined || names.has(name))),
  );
