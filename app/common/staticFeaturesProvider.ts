/** Tells of the features that no application definition can take away. */
export const StaticFeaturesProvider = {
  async getStaticFeatures() {
    const { staticFeatures } = await import('./packagedDefinition.ts');
    return staticFeatures();
  },
};
