import type { RecordValues } from '../../util/values.ts';
import { splitPath } from './fieldPath.ts';
import { fillIn, isNewFramework, lastSegmentOf } from './listAddress.ts';
import { isSameCode } from './listItems.ts';

/** The current choice in the list that another list depends on. */
interface ParentChoice {
  readonly path: string;
  readonly value: unknown;
  readonly items: readonly RecordValues[] | undefined;
  /** Attribute of the items that contains the value to choose. */
  readonly keyName: string | undefined;
}

interface ListLink {
  readonly name?: string;
  readonly href?: string;
}

function linksOf({ links, '@context': context }: RecordValues): readonly ListLink[] {
  const itemLinks = context ? (context as { readonly links?: unknown }).links : links;
  return Array.isArray(itemLinks) ? itemLinks : [];
}

/** Links with this name lead to several lists, so the request must also specify the list. */
const sharedList = 'vuvCommonSetIdLookups';

/**
 * Returns the URL of a dependent list for a choice in its parent list. New servers expect the choice in the URL. Old
 * servers send a URL with each value of the parent list.
 */
export function findDependentAddress(
  address: string | undefined,
  { path, value, items = [], keyName = '' }: ParentChoice,
  version: number | undefined,
): string | undefined {
  if (!address) return undefined;
  const filledAddress = fillIn(address, splitPath(path).name, value);
  if (isNewFramework(version)) return filledAddress;
  const listName = lastSegmentOf(address).toLowerCase();
  const parentItem = items.find((item) => isSameCode(item[keyName], value));
  const link = parentItem && linksOf(parentItem).find(({ name }) => name?.toLowerCase() === listName);
  if (link?.name !== sharedList) return link?.href;
  const [, query = ''] = filledAddress.split(/\?(.*)/s, 2);
  return `${link.href}?${query}`;
}
