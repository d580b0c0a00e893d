import {
  findAliasOfRecord,
  findType,
  getAliasForResource,
  getAliasNames,
  getRealTypeForAlias,
} from '../model/typeLibrary.ts';
import type { FeatureDefinition } from './applicationDefinition.ts';
import { getLoadedDefinition } from './loadedDefinition.ts';

const library = () => getLoadedDefinition()?.typeLib;
const distinct = (names: readonly string[]) => [...new Set(names)];

/** Returns the real type of an alias, such as "activities" for "tasks". Other names remain unchanged. */
export function getRealTypeOfResource(resource: string): string {
  const types = library();
  return (types && getRealTypeForAlias(resource, types)) ?? resource;
}

/**
 * Returns the other names under which the device may have stored a resource's records. For "tasks", these are
 * "activities" and "appointments".
 */
export function getTypeAliases(resource: string): readonly string[] {
  const types = library();
  const realType = getRealTypeOfResource(resource);
  return types ? [realType, ...getAliasNames(realType, types)].filter((name) => name !== resource) : [];
}

/** Returns the type for a feature's name. Names of types remain unchanged. */
export function getResourceNameToUse(name: string): string {
  const definition = getLoadedDefinition();
  if (!definition || findType(name, definition.typeLib)) return name;
  return definition.features?.find((feature) => feature.name === name)?.featureRestResource ?? name;
}

export function getTypeLibResourceNames(): readonly string[] {
  return distinct((library()?.types ?? []).map(({ type }) => type.resourceName));
}

const resourcesOf = (features: readonly FeatureDefinition[] = []) =>
  distinct(features.flatMap(({ featureRestResource }) => featureRestResource || []));

export async function getAllFeatureResources(): Promise<readonly string[]> {
  return resourcesOf(getLoadedDefinition()?.features);
}

/** Returns the types that users can see. */
export async function getActiveResources(): Promise<readonly string[]> {
  return resourcesOf(getLoadedDefinition()?.features?.filter(({ active }) => active !== false));
}

export async function getRealTypeActiveResources(): Promise<readonly string[]> {
  return distinct((await getActiveResources()).map(getRealTypeOfResource));
}

interface TypedRecord {
  _getResourceName(): string;
  readonly currentValues: Readonly<Record<string, unknown>>;
}

/** Returns the alias whose criteria a record's values match, or the record's own type if there is none. */
export function getAliasResourceName(row: TypedRecord): string {
  const name = row._getResourceName();
  const types = library();
  return (types && findAliasOfRecord(name, row.currentValues, types)) ?? name;
}

/** Returns the code by which the server distinguishes tasks from appointments. */
export function getActivityFunctionCodeForAlias(resource: string): string | undefined {
  const types = library();
  const criteria = types && getAliasForResource(resource, types)?.criteria;
  return criteria?.find(({ attribute }) => attribute === 'ActivityFunctionCode')?.value;
}
