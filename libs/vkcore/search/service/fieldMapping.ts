import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { orElse } from '../../log/attempts.ts';
import type { SearchAttributeJson } from '../../model/definitionJson.ts';
import type { FieldNames } from '../query/searchMetadata.ts';
import { type FieldMap, SearchSchema } from './searchSchema.ts';

/** Maps between the names of a resource's attributes and its search fields. */
export class FieldMapping implements FieldNames {
  /** The service's own mapping, from attributes to fields. */
  readonly ownFields: ReadonlyMap<string, string>;
  readonly #fieldsByAttribute: ReadonlyMap<string, string>;
  readonly #attributesByField: ReadonlyMap<string, string>;

  /** The application definition's mapping takes precedence over the service's, but only for fields that exist. */
  constructor(
    readonly fields: FieldMap,
    searchAttributes: readonly SearchAttributeJson[],
  ) {
    const toPair = (attribute: string | undefined, field: string) =>
      attribute && fields.has(field) ? [[attribute, field] as const] : [];
    const ownPairs = [...fields.values()].flatMap(({ pqeRestAttributeName, field }) =>
      toPair(pqeRestAttributeName, field),
    );
    const allPairs = [
      ...ownPairs,
      ...searchAttributes.flatMap(({ pqeRestAttributeName, id }) => toPair(pqeRestAttributeName, id)),
    ];
    this.ownFields = new Map(ownPairs);
    this.#fieldsByAttribute = new Map(allPairs);
    this.#attributesByField = new Map(allPairs.map(([attribute, field]) => [field, attribute]));
  }

  /** Returns undefined if the resource's fields can't be loaded. "getStored" never asks the server. */
  static async of(resource: string, freshness: 'getStored' | 'get' = 'get'): Promise<FieldMapping | undefined> {
    const description = SearchSchema.current.of(getRealTypeOfResource(resource)).fields;
    const [fields, provider] = await Promise.all([
      orElse('Failed to load the search fields: ', undefined, () => description[freshness]()),
      MetadataProvider.getInstance(),
    ]);
    return fields ? new FieldMapping(fields, provider.findType(resource)?.typeDef?.elasticAttributes ?? []) : undefined;
  }

  fieldOf(attribute: string): string | undefined {
    return this.#fieldsByAttribute.get(attribute);
  }

  attributeOf(field: string): string | undefined {
    return this.#attributesByField.get(field);
  }

  /** Finds a field by its attribute's name or its own name. */
  toField(name: string): string | undefined {
    return this.fieldOf(name) ?? (this.fields.has(name) ? name : undefined);
  }
}
