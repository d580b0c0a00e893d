import { NamedDocumentStore } from './namedDocumentStore.ts';

/** How well records fit as children of others: a document for each type of child, with a score by the child's key. */
export class RecommendationStore extends NamedDocumentStore {
  constructor() {
    super('recommendationStore');
  }

  /** A score for every key, 0 where none is known. */
  async getTotalScore(
    _similarRecords: readonly unknown[],
    childType: string,
    childKeys: readonly string[],
  ): Promise<Readonly<Record<string, number>>> {
    const stored = await this.findByKey(childType);
    const known = new Map(stored && typeof stored === 'object' ? Object.entries(stored) : []);
    return Object.fromEntries(childKeys.map((key) => [key, Number(known.get(key)) || 0]));
  }
}
