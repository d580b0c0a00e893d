import type { AliasJson, TypeJson, TypeLibraryJson } from './definitionJson.ts';

/** Undefined if the library has no type with that name. */
export function findType(resourceName: string, library: TypeLibraryJson): TypeJson | undefined {
  return library.types.find(({ type }) => type.resourceName === resourceName)?.type;
}

/** Returns an alias, with the criteria that distinguish its records from others of the real type. */
export function getAliasForResource(resourceName: string, library: TypeLibraryJson): AliasJson | undefined {
  return library.aliases?.find(({ alternateName }) => alternateName === resourceName);
}

/** Undefined if the name isn't an alias. */
export function getRealTypeForAlias(resourceName: string, library: TypeLibraryJson): string | undefined {
  return getAliasForResource(resourceName, library)?.name;
}

export function getAliasNames(realType: string, library: TypeLibraryJson): readonly string[] {
  return (library.aliases ?? []).filter(({ name }) => name === realType).map(({ alternateName }) => alternateName);
}

/** Whether a criterion of a saved search selects records of the alias. */
export function compareEntityToResourceCriteria(
  criterion: { readonly attribute?: string; readonly value?: unknown },
  alias: AliasJson,
): boolean {
  return alias.criteria.some(({ attribute, value }) => attribute === criterion.attribute && value === criterion.value);
}

/** Returns the alias whose criteria match a record of the real type. */
export function findAliasOfRecord(
  realType: string,
  values: Readonly<Record<string, unknown>>,
  library: TypeLibraryJson,
): string | undefined {
  const alias = library.aliases?.find(
    ({ name, criteria }) => name === realType && criteria.every(({ attribute, value }) => values[attribute] === value),
  );
  return alias?.alternateName;
}
