/** What the store of keywords begins with. */
export const KeywordsStoreProvider = {
  /** By field, such as "JobTitle". */
  async getKeywords(): Promise<Readonly<Record<string, readonly string[]>>> {
    const { keywords } = await import('./packagedDefinition.ts');
    return keywords();
  },
};
