import type { ApplicationDefinition, Layout } from '../applicationDefinition.ts';
import { MetadataProviderFactory } from '../metadataProviderFactory.ts';

export async function readDefinitionMember<T>(read: (definition: ApplicationDefinition) => T): Promise<T> {
  return read((await MetadataProviderFactory.getInstance()).getAppDefinition());
}

export const isActive = ({ active }: Layout): boolean => active === true;

/** Whether the lists have an element in common. False if either is missing. */
export function hasIntersection(a: readonly string[] | undefined, b: readonly string[] | undefined): boolean {
  return a !== undefined && b !== undefined && a.some((element) => b.includes(element));
}

/** Whether a layout that is assigned to the roles or regions in `list` applies to a user with `userCodes`. */
export function isAssigned(list: readonly string[] | undefined, userCodes: readonly string[] | undefined): boolean {
  return !list || list.length === 0 || hasIntersection(list, userCodes);
}
