import type { JsonObject } from '../route.ts';

/** The attributes that a caller wants; all when missing. */
type Names = ReadonlySet<string> | undefined;

export interface Fields {
  readonly own: Names;
  /** By the names of the wanted child collections, or all of them. */
  readonly children: ReadonlyMap<string, Names> | 'all';
}

const toNames = (text: string): Names => {
  const names = text.split(',').map((name) => name.trim());
  return names.includes('*') ? undefined : new Set(names);
};

/** Reads "A,B;Note:Text,Author", and "Note,Address" or "all" of `expand`, which brings whole children. */
export function parseFields(query: URLSearchParams): Fields {
  const expand = query.get('expand');
  const [own, ...children] = (query.get('fields') ?? '*').split(';');
  if (expand === 'all') return { own: toNames(own ?? '*'), children: 'all' };
  return {
    own: toNames(own ?? '*'),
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
