import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { type Criterion, isGroup, isRelevance, type SortEntry } from './criteria.ts';
import type { FieldNames } from './searchMetadata.ts';

const accountFields = /^(?:CustomerAccount|ConsumerAccount)[^.]*(?=\.)/;

const accountKinds: ReadonlyMap<string, string> = new Map([
  ['accounts', 'CustomerAccount'],
  ['contacts', 'ConsumerAccount'],
]);

export const createFieldFailure = (): VKCoreError =>
  new VKCoreError(VKCoreErrorCode.INVALID_ELASTIC_FIELD, 'Elastic field invalid');

/**
 * Translates the attribute names in criteria and sort orders to those of the search service. Throws if there is no
 * field for an attribute.
 */
export class FieldTranslation {
  constructor(
    private readonly names: FieldNames | null | undefined,
    /**
     * A query named "accounts" or "contacts" determines whether the customers in the records are companies or persons.
     */
    private readonly queryNames: readonly string[],
  ) {}

  translateCriterion(criterion: Criterion): Criterion {
    return isGroup(criterion)
      ? { ...criterion, criteria: criterion.criteria.map((each) => this.translateCriterion(each)) }
      : { ...criterion, attribute: this.#findField(criterion.attribute) };
  }

  translateSort(entry: SortEntry): SortEntry {
    return { ...entry, attribute: isRelevance(entry.attribute) ? entry.attribute : this.#findField(entry.attribute) };
  }

  #findField(attribute: string): string {
    const field = this.names?.fieldOf(attribute);
    if (field && this.names?.fields.has(field)) return this.#useAccountKind(field);
    if (this.names?.fields.has(attribute)) return attribute;
    throw createFieldFailure();
  }

  #useAccountKind(field: string): string {
    const kind = this.queryNames.map((name) => accountKinds.get(name)).find(Boolean);
    return kind ? field.replace(accountFields, kind) : field;
  }
}
