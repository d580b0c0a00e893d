import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import type { SearchAttributeJson } from '../../model/definitionJson.ts';
import type { FieldNames } from '../query/searchMetadata.ts';
import { ElasticEntityHandler } from './elasticEntityHandler.ts';
import type { FieldMap } from './searchSchema.ts';

/** Between the names of a resource's attributes and those of its search fields. */
export class FieldMapping implements FieldNames {
  /** As the service says, by attribute. */
  readonly ownFields: ReadonlyMap<string, string>;
  readonly #fields: ReadonlyMap<string, string>;
  readonly #attributes: ReadonlyMap<string, string>;

  /** What the application definition says of the fields that exist wins over what the service says. */
  constructor(
    readonly fields: FieldMap,
    searchAttributes: readonly SearchAttributeJson[],
  ) {
    const pair = (attribute: string | undefined, field: string) =>
      attribute && fields.has(field) ? [[attribute, field] as const] : [];
    const own = [...fields.values()].flatMap(({ pqeRestAttributeName, field }) => pair(pqeRestAttributeName, field));
    const all = [...own, ...searchAttributes.flatMap(({ pqeRestAttributeName, id }) => pair(pqeRestAttributeName, id))];
    this.ownFields = new Map(own);
    this.#fields = new Map(all);
    this.#attributes = new Map(all.map(([attribute, field]) => [field, attribute]));
  }

  /** Undefined for a resource whose fields cannot be had. */
  static async of(resource: string): Promise<FieldMapping | undefined> {
    const [fields, provider] = await Promise.all([
      ElasticEntityHandler.getInstance().getElasticMappedFieldsForResource(getRealTypeOfResource(resource)),
      MetadataProvider.getInstance(),
    ]);
    return fields ? new FieldMapping(fields, provider.findType(resource)?.typeDef?.elasticAttributes ?? []) : undefined;
  }

  fieldOf(attribute: string): string | undefined {
    return this.#fields.get(attribute);
  }

  attributeOf(field: string): string | undefined {
    return this.#attributes.get(field);
  }

  /** The field that a caller means, by an attribute's name or by its own. */
  toField(name: string): string | undefined {
    return this.fieldOf(name) ?? (this.fields.has(name) ? name : undefined);
  }
}
