import type { Attribute } from './attribute.ts';
import type { AttributeValue, ChildShapeJson, ShapeJson, ShapeView } from './definitionJson.ts';
import { Query } from './query.ts';
import type { ResourceTypeDefinition } from './resourceTypeDefinition.ts';
import { SortCriterion } from './sortCriterion.ts';
import type { TypeDefinition } from './typeDefinition.ts';

/**
 * A shape of a type: the fields, child collections and queries that one view uses. Created once, and shared by all
 * records in that view.
 */
export class ShapedTypeDefinition {
  /** For a child collection, its name. */
  readonly id: string;
  readonly viewType: ShapeView;
  readonly fields: ReadonlyMap<string, Attribute>;
  readonly children: ReadonlyMap<string, ShapedTypeDefinition>;
  readonly queries: Map<string, Query>;
  readonly orderBy: Map<string, SortCriterion>;
  /** Initial values of new records. */
  readonly defaultValues: ReadonlyMap<string, AttributeValue>;

  constructor(
    json: ShapeJson | ChildShapeJson,
    readonly typeDefinition: TypeDefinition,
  ) {
    const shape: Partial<ShapeJson> = json;
    this.id = json.id;
    this.viewType = json.viewType ?? 'list';
    this.fields = pick(typeDefinition.attributes, json.fields);
    this.children = new Map(
      (shape.children ?? []).flatMap((child) => {
        const type = typeDefinition.children.get(child.id);
        return type ? [[child.id, new ShapedTypeDefinition(child, type)]] : [];
      }),
    );
    this.queries = new Map((shape.queries ?? []).map((query) => [query.id, new Query(query)]));
    this.orderBy = new Map((shape.orderBy ?? []).map((criterion) => [criterion.id, new SortCriterion(criterion)]));
    const defaults = [...this.fields.values()].flatMap(({ name, initialValue }) =>
      initialValue === undefined ? [] : [[name, initialValue] as const],
    );
    // Without the values that its alias requires, a new record wouldn't appear in any list.
    this.defaultValues = new Map([...defaults, ...typeDefinition.requiredValues]);
  }

  get primaryKey(): string {
    return this.typeDefinition.primaryKey;
  }

  getId(): string {
    return this.id;
  }

  getViewType(): ShapeView {
    return this.viewType;
  }

  getTypeDefinition(): TypeDefinition {
    return this.typeDefinition;
  }

  getResourceTypeDefinition(): ResourceTypeDefinition {
    return this.typeDefinition;
  }

  getFields(): ReadonlyMap<string, Attribute> {
    return this.fields;
  }

  getAttributes(): ReadonlyMap<string, Attribute> {
    return this.fields;
  }

  getChildren(): ReadonlyMap<string, ShapedTypeDefinition> {
    return this.children;
  }

  getQueries(): Map<string, Query> {
    return this.queries;
  }

  getOrderBy(): Map<string, SortCriterion> {
    return this.orderBy;
  }

  /** Returns the attributes to request from the server. They always include the key. */
  getFieldList(): readonly string[] {
    const { primaryKey } = this.typeDefinition;
    const names = [...this.fields.keys()];
    return !primaryKey || this.fields.has(primaryKey) ? names : [primaryKey, ...names];
  }

  getChildFieldsList(): ReadonlyMap<string, readonly string[]> {
    return new Map([...this.children].map(([name, child]) => [name, child.getFieldList()]));
  }
}

function pick(
  attributes: ReadonlyMap<string, Attribute>,
  fields: readonly { readonly id: string }[],
): ReadonlyMap<string, Attribute> {
  return new Map(
    fields.flatMap(({ id }) => {
      const attribute = attributes.get(id);
      return attribute ? [[id, attribute]] : [];
    }),
  );
}
