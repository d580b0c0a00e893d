/*
 * Determines which real types the user can open and which ones a global search covers, based on
 * the features of the application definition. Both lists pass through the same steps, so neither
 * contains duplicates.
 */
import type { FeatureDefinition } from '../../definition/applicationDefinition.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { FeatureDefinitionProvider } from '../../definition/screens/featureDefinitionProvider.ts';
import { orElse } from '../../log/attempts.ts';

/** Returns the real types without duplicates, in the given order. */
export const toRealTypes = (resources: readonly string[]): readonly string[] => [
  ...new Set(resources.map(getRealTypeOfResource)),
];

/**
 * Features without a resource add nothing, and two features with the same real type yield one
 * entry.
 */
const typesOf = (features: readonly FeatureDefinition[]) =>
  toRealTypes(features.flatMap(({ featureRestResource }) => featureRestResource || []));

/**
 * `toEntityMap` keeps only entities of these types, so an empty list leaves it without any.
 */
export const getUserAccessibleTypes = (): Promise<readonly string[]> =>
  orElse('getAllUserAccessibleFeatures ERROR: ', [], async () =>
    typesOf(await FeatureDefinitionProvider.getInstance().getAllUserAccessibleFeatures()),
  );

export const getGlobalSearchTypes = (): Promise<readonly string[]> =>
  orElse('getAllGlobalSearchFeatures ERROR: ', [], async () =>
    typesOf(await FeatureDefinitionProvider.getInstance().getAllGlobalSearchFeatures()),
  );
