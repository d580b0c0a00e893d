/** Provides the features that an application definition can't remove. */
export const StaticFeaturesProvider = {
  async getStaticFeatures() {
    const { staticFeatures } = await import('./packagedDefinition.ts');
    return staticFeatures();
  },
};
