import { log, type model, security, services } from 'vkcore';
import { getTypeDefinition } from '../userAccess/entityDetails.ts';
import { checkUserAccessPrivileges, getRegionsInfo, getRolesInfo } from '../userAccess/userSettings.ts';
import { VKErrors } from '../vocabulary/index.ts';
import type { LayoutSource } from './buildSections.ts';
import { readActions, readFeature } from './definition.ts';
import { evaluateExpression } from './expressions.ts';
import type { Audience } from './select.ts';

type Row = model.Row;

export const logError = (...values: readonly unknown[]) => log.VKCoreLogger.getLogger().error(...values);

function readAudience(): Audience {
  try {
    return { roles: getRolesInfo(), regions: getRegionsInfo() };
  } catch (error) {
    logError('ViewConstructor :: Error getting the roles/regions from userSettings', error);
    return { roles: [], regions: [] };
  }
}

/** Loads everything that the layouts of an object type are built from. Rejects with an error code of the app. */
export async function loadSource(
  objectType: string,
  viewType: string,
  featureType = objectType,
): Promise<LayoutSource> {
  // Users can already open the menu while the app is starting. Until it has started, their privileges are unknown.
  if (!checkUserAccessPrivileges(objectType, 'get')) await security.AuthenticationManager.getInstance().settled;
  if (!checkUserAccessPrivileges(objectType, 'get')) {
    logError(`ViewConstructor :: User has no access for feature: ${objectType}`);
    return Promise.reject(VKErrors.ACCESS_ERROR_GET);
  }
  try {
    const [feature, type, actions, types] = await Promise.all([
      services.FeatureDefinitionProvider.getInstance().getFeature(featureType),
      getTypeDefinition(objectType),
      services.ActionDefinitionProvider.getInstance().getAllActions(),
      services.MetadataProvider.getInstance(),
    ]);
    if (!feature) throw new Error(`The application definition has no feature "${featureType}"`);
    return {
      objectType,
      viewType,
      type,
      findType: (name) => types.findType(name),
      feature: readFeature(feature),
      actions: readActions(actions),
      audience: readAudience(),
    };
  } catch (error) {
    logError(`ViewConstructor :: Error getting the feature/type/actions for feature: ${objectType}`, error);
    return Promise.reject(VKErrors.FEATURE_GET_ERROR);
  }
}

/**
 * Returns a function that checks if an expression is true for a record, or for one of its child items. Always false
 * without a record.
 */
export const isTrueFor =
  (row: Row | undefined, childValues?: Row['currentValues']) =>
  (expression: string): boolean =>
    row !== undefined && Boolean(evaluateExpression(expression, row, childValues));
