import type { RecordValues } from '../../util/values.ts';
import { splitPath } from './fieldPath.ts';
import { fillIn, isNewFramework, lastSegmentOf } from './listAddress.ts';
import { isSameCode } from './listItems.ts';

/** What is chosen in the list that another one depends on. */
export interface ParentChoice {
  readonly path: string;
  readonly value: unknown;
  readonly items: readonly RecordValues[] | undefined;
  /** The attribute of the items that holds what can be chosen. */
  readonly keyName: string | undefined;
}

interface ListLink {
  readonly name?: string;
  readonly href?: string;
}

function linksOf({ links, '@context': context }: RecordValues): readonly ListLink[] {
  const own = context ? (context as { readonly links?: unknown }).links : links;
  return Array.isArray(own) ? own : [];
}

/** Its link leads to lists of all kinds: the request has to say which. */
const sharedList = 'vuvCommonSetIdLookups';

/**
 * Where the part of a list is that belongs to a choice in another. New servers take the choice in the address, old ones
 * send the address with each value of the other list.
 */
export function findDependentAddress(
  address: string | undefined,
  { path, value, items = [], keyName = '' }: ParentChoice,
  version: number | undefined,
): string | undefined {
  if (!address) return undefined;
  const filled = fillIn(address, splitPath(path).name, value);
  if (isNewFramework(version)) return filled;
  const wanted = lastSegmentOf(address).toLowerCase();
  const parent = items.find((item) => isSameCode(item[keyName], value));
  const link = parent && linksOf(parent).find(({ name }) => name?.toLowerCase() === wanted);
  if (link?.name !== sharedList) return link?.href;
  const [, query = ''] = filled.split(/\?(.*)/s, 2);
  return `${link.href}?${query}`;
}
