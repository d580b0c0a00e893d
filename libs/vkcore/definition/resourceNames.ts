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

/** The type behind an alias: "activities" for "tasks". Any other name stays as it is. */
export function getRealTypeOfResource(resource: string): string {
  const types = library();
  return (types && getRealTypeForAlias(resource, types)) ?? resource;
}

/** Under which else the device may keep the records of a resource: "activities" and "appointments" for those of "tasks". */
export function getTypeAliases(resource: string): readonly string[] {
  const types = library();
  const realType = getRealTypeOfResource(resource);
  return types ? [realType, ...getAliasNames(realType, types)].filter((name) => name !== resource) : [];
}

/** The type that a request for a feature's name means. The name of a type stays as it is. */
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

/** The types that users get to see. */
export async function getActiveResources(): Promise<readonly string[]> {
  return resourcesOf(getLoadedDefinition()?.features?.filter(({ active }) => active !== false));
}

export async function getRealTypeActiveResources(): Promise<readonly string[]> {
  return distinct((await getActiveResources()).map(getRealTypeOfResource));
}

interface TypedRecord {
  _getResourceName(): string;
  getCurrentValues(): Readonly<Record<string, unknown>>;
}

/** The alias that a record belongs to by its values, else its own type. */
export function getAliasResourceName(row: TypedRecord): string {
  const name = row._getResourceName();
  const types = library();
  return (types && findAliasOfRecord(name, row.getCurrentValues(), types)) ?? name;
}

/** The code by which the server tells tasks from appointments. */
export function getActivityFunctionCodeForAlias(resource: string): string | undefined {
  const types = library();
  const criteria = types && getAliasForResource(resource, types)?.criteria;
  return criteria?.find(({ attribute }) => attribute === 'ActivityFunctionCode')?.value;
}
