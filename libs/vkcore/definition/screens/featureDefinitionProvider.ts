/*
 * Reads the features of the application definition and narrows them down. The other methods start
 * from the active features, so an inactive one is never returned, whatever its other switches say.
 */
import { Runtime } from '../../runtime/runtime.ts';
import type { FeatureDefinition } from '../applicationDefinition.ts';
import { includesAny } from '../featureSwitches.ts';
import { MetadataProviderFactory } from '../metadataProviderFactory.ts';
import { getUserCodes } from '../user/userSettingsProvider.ts';

/** The object types and web links that the app offers. */
export class FeatureDefinitionProvider {
  static getInstance(): FeatureDefinitionProvider {
    return Runtime.current.get(FeatureDefinitionProvider);
  }

  async getAllActiveFeatures(): Promise<readonly FeatureDefinition[]> {
    const { features = [] } = (await MetadataProviderFactory.getInstance()).getAppDefinition();
    // A feature without `active` counts as active. Layouts differ: `isActive` accepts only true.
    return features.filter(({ active }) => active !== false);
  }

  async getAllUserAccessibleFeatures(): Promise<readonly FeatureDefinition[]> {
    const roles = await getUserCodes('UserRoles');
    // Unlike the providers of home pages and reports, this doesn't stop if the roles are unknown,
    // but leaves that case to `includesAny`.
    return (await this.getAllActiveFeatures()).filter(({ assignedRoles }) => includesAny(assignedRoles, roles));
  }

  async getAllGlobalSearchFeatures(): Promise<readonly FeatureDefinition[]> {
    return (await this.getAllActiveFeatures()).filter(({ enableGlobalSearch }) => enableGlobalSearch);
  }

  /** Returns the features that the assistant supports. */
  async getBotActiveFeatuers(): Promise<readonly FeatureDefinition[]> {
    return (await this.getAllActiveFeatures()).filter(({ enableBot }) => enableBot);
  }

  /**
   * Returns the first match in the order of the definition, if several active features have the
   * same type.
   */
  async getFeature(resource: string): Promise<FeatureDefinition | undefined> {
    return (await this.getAllActiveFeatures()).find(({ featureRestResource }) => featureRestResource === resource);
  }
}
