import type { Attribute } from './attribute.ts';
import type { TypeJson } from './definitionJson.ts';
import { DisplayAttribute } from './displayAttribute.ts';
import type { Query } from './query.ts';
import { RelationshipDefinition } from './relationshipDefinition.ts';
import { type ResourceFacts, ResourceTypeDefinition } from './resourceTypeDefinition.ts';
import { ShapedTypeDefinition } from './shapedTypeDefinition.ts';

interface TypeFacts extends ResourceFacts {
  readonly children: ReadonlyMap<string, TypeDefinition>;
  readonly requiredValues?: ReadonlyMap<string, string>;
}

/** An object type as the app uses it: a resource with labels, search attributes, relationships and shapes. */
export class TypeDefinition extends ResourceTypeDefinition {
  declare readonly children: ReadonlyMap<string, TypeDefinition>;
  readonly displayAttributes: readonly DisplayAttribute[];
  /** By shape id, in the order of the definition. */
  readonly shapeTypes: ReadonlyMap<string, ShapedTypeDefinition>;
  readonly ignoreSmartAccess: boolean;
  /** Values that distinguish the records of an alias from others of the same resource. */
  readonly requiredValues: ReadonlyMap<string, string>;
  readonly #searchAttributes: readonly string[];
  readonly #relationships: ReadonlyMap<string, RelationshipDefinition>;
  readonly #references: ReadonlyMap<string, RelationshipDefinition>;

  constructor(
    facts: TypeFacts,
    /** Undefined for the type of a child collection. */
    readonly typeDef?: TypeJson,
  ) {
    super(facts);
    this.displayAttributes = (typeDef?.displayAttributes ?? []).map((json) => new DisplayAttribute(json));
    this.ignoreSmartAccess = typeDef?.ignoreSmartAccess ?? false;
    this.requiredValues = facts.requiredValues ?? new Map();
    this.#searchAttributes = (typeDef?.elasticAttributes ?? []).map((json) => json.pqeRestAttributeName ?? json.id);
    const relationships = (typeDef?.relationships ?? []).map((json) =>
      Object.assign(new RelationshipDefinition(), json),
    );
    this.#relationships = new Map(relationships.map((relationship) => [relationship.name, relationship]));
    // Deals refer to a main contact, and also have a list of contacts.
    const references = relationships.filter(({ type }) => type?.toLowerCase() === 'm21');
    this.#references = new Map(references.map((relationship) => [relationship.name, relationship]));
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

  /** Returns the names of the attributes that a text search on the device uses. */
  getSearchAttribues(): readonly string[] {
    return this.#searchAttributes;
  }

  /** By the resource name of the other type. */
  getRelationships(): ReadonlyMap<string, RelationshipDefinition> {
    return this.#relationships;
  }

  /** Returns the relationships in which a record refers to a single record of the other type. */
  getReferences(): ReadonlyMap<string, RelationshipDefinition> {
    return this.#references;
  }

  /** Returns the name of the child collection with the attachments. */
  getAttachmentTypeName(): string | undefined {
    return this.typeDef?.attachmentTypeName;
  }

  getShapeTypes(): ReadonlyMap<string, ShapedTypeDefinition> {
    return this.shapeTypes;
  }

  /** Returns the queries of all shapes. If several have the same name, the first shape's query is used. */
  getQueries(): ReadonlyMap<string, Query> {
    const queries = new Map<string, Query>();
    for (const shape of this.shapeTypes.values()) {
      for (const [name, query] of shape.queries) if (!queries.has(name)) queries.set(name, query);
    }
    return queries;
  }
}
