/** Provides the initial content of the keyword store. */
export const KeywordsStoreProvider = {
  /** Returns keywords by field, such as "JobTitle". */
  async getKeywords(): Promise<Readonly<Record<string, readonly string[]>>> {
    const { keywords } = await import('./packagedDefinition.ts');
    return keywords();
  },
};
