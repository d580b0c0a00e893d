import type { Attribute } from './attribute.ts';
import type { TypeJson } from './definitionJson.ts';
import { DisplayAttribute } from './displayAttribute.ts';
import type { Query } from './query.ts';
import { RelationshipDefinition } from './relationshipDefinition.ts';
import { type ResourceFacts, ResourceTypeDefinition } from './resourceTypeDefinition.ts';
import { ShapedTypeDefinition } from './shapedTypeDefinition.ts';

interface TypeFacts extends ResourceFacts {
  readonly children: ReadonlyMap<string, TypeDefinition>;
}

/** An object type as the app uses it: the resource it stands on, with labels, search, relationships and shapes. */
export class TypeDefinition extends ResourceTypeDefinition {
  declare readonly children: ReadonlyMap<string, TypeDefinition>;
  readonly displayAttributes: readonly DisplayAttribute[];
  /** By shape id, in the order of the definition. */
  readonly shapeTypes: ReadonlyMap<string, ShapedTypeDefinition>;
  readonly ignoreSmartAccess: boolean;
  readonly #searchAttributes: readonly string[];
  readonly #relationships: ReadonlyMap<string, RelationshipDefinition>;

  constructor(
    facts: TypeFacts,
    /** Undefined for a child type. */
    readonly typeDef?: TypeJson,
  ) {
    super(facts);
    this.displayAttributes = (typeDef?.displayAttributes ?? []).map((json) => new DisplayAttribute(json));
    this.ignoreSmartAccess = typeDef?.ignoreSmartAccess ?? false;
    this.#searchAttributes = (typeDef?.elasticAttributes ?? []).map((json) => json.pqeRestAttributeName ?? json.id);
    this.#relationships = new Map(
      (typeDef?.relationships ?? []).map((json) => [json.name, Object.assign(new RelationshipDefinition(), json)]),
    );
    this.shapeTypes = new Map((typeDef?.shapes ?? []).map((json) => [json.id, new ShapedTypeDefinition(json, this)]));
  }

  get resourceName(): string {
    return this.resource;
  }

  getResourceName(): string {
    return this.resource;
  }

  getResourceTypeDefinition(): ResourceTypeDefinition {
    return this;
  }

  getFields(): ReadonlyMap<string, Attribute> {
    return this.attributes;
  }

  getDisplayAttributes(): readonly DisplayAttribute[] {
    return this.displayAttributes;
  }

  /** Names of the attributes that a text search on the device looks at. */
  getSearchAttribues(): readonly string[] {
    return this.#searchAttributes;
  }

  /** By the other type's resource name. */
  getRelationships(): ReadonlyMap<string, RelationshipDefinition> {
    return this.#relationships;
  }

  /** The child collection that holds attachments. */
  getAttachmentTypeName(): string | undefined {
    return this.typeDef?.attachmentTypeName;
  }

  getShapeTypes(): ReadonlyMap<string, ShapedTypeDefinition> {
    return this.shapeTypes;
  }

  /** The queries of all shapes; of two with one name, the first shape's. */
  getQueries(): ReadonlyMap<string, Query> {
    const queries = new Map<string, Query>();
    for (const shape of this.shapeTypes.values()) {
      for (const [name, query] of shape.queries) if (!queries.has(name)) queries.set(name, query);
    }
    return queries;
  }
}
