import type { Action } from './action.ts';
import type { Attribute } from './attribute.ts';
import type { Link } from './link.ts';

/** The data of a resource type. */
export interface ResourceFacts {
  /** Name in the app, such as "accounts" or "tasks", or the name of a child collection. */
  readonly resource: string;
  readonly label: string;
  readonly labelSingular: string;
  /** Empty if items have no key. */
  readonly primaryKey: string;
  readonly alternateKey?: string | undefined;
  readonly attributes: ReadonlyMap<string, Attribute>;
  readonly children: ReadonlyMap<string, ResourceTypeDefinition>;
  /** By upper-case name. */
  readonly collectionActions?: ReadonlyMap<string, Action> | undefined;
  readonly itemActions?: ReadonlyMap<string, Action> | undefined;
  readonly lovLinks: ReadonlyMap<string, Link>;
  readonly itemLovLinks: ReadonlyMap<string, Link>;
}

type AttributeProperty =
  | 'name'
  | 'label'
  | 'type'
  | 'mandatory'
  | 'mandatoryInConversation'
  | 'updatable'
  | 'nullable'
  | 'isLov'
  | 'lov'
  | 'hasDefaultValueExpression';

/**
 * Everything that the server offers for a resource or a child collection: attributes, keys, children, actions and lists
 * of values. Paths of attributes are "attribute" or "child.attribute".
 */
export class ResourceTypeDefinition {
  readonly resource: string;
  readonly name: string;
  readonly label: string;
  readonly labelSingular: string;
  readonly primaryKey: string;
  readonly alternateKey: string | undefined;
  readonly attributes: ReadonlyMap<string, Attribute>;
  readonly children: ReadonlyMap<string, ResourceTypeDefinition>;
  /** Undefined for a child collection whose new items are never sent. */
  readonly collectionActions: ReadonlyMap<string, Action> | undefined;
  readonly #itemActions: ReadonlyMap<string, Action> | undefined;
  readonly #lovLinks: ReadonlyMap<string, Link>;
  readonly #itemLovLinks: ReadonlyMap<string, Link>;

  constructor(facts: ResourceFacts) {
    this.resource = facts.resource;
    this.name = facts.resource;
    this.label = facts.label;
    this.labelSingular = facts.labelSingular;
    this.primaryKey = facts.primaryKey;
    this.alternateKey = facts.alternateKey;
    this.attributes = facts.attributes;
    this.children = facts.children;
    this.collectionActions = facts.collectionActions;
    this.#itemActions = facts.itemActions;
    this.#lovLinks = facts.lovLinks;
    this.#itemLovLinks = facts.itemLovLinks;
  }

  getResource(): string {
    return this.resource;
  }

  getPrimaryKey(): string {
    return this.primaryKey;
  }

  getAttributes(): ReadonlyMap<string, Attribute> {
    return this.attributes;
  }

  getChildren(): this['children'] {
    return this.children;
  }

  getAttribute(path: string): Attribute | undefined {
    const dot = path.indexOf('.');
    if (dot < 0) return this.attributes.get(path);
    return this.children.get(path.slice(0, dot))?.attributes.get(path.slice(dot + 1));
  }

  getAttributeProperty<P extends AttributeProperty>(path: string, property: P): Attribute[P] | undefined {
    return this.getAttribute(path)?.[property];
  }

  getAttributePropertyValue<P extends AttributeProperty>(path: string, property: P): Attribute[P] | undefined {
    return this.getAttributeProperty(path, property);
  }

  /** Returns the shared action. Clone it before changing its endpoint. */
  getAction(name: string, isItemLevel: boolean): Action | undefined {
    return (isItemLevel ? this.#itemActions : this.collectionActions)?.get(name.toUpperCase());
  }

  getCollectionActions(): ReadonlyMap<string, Action> {
    return this.collectionActions ?? new Map();
  }

  /**
   * Returns the lists of values that belong to a single record. In the record's values, they look like child
   * collections.
   */
  getItemLovLinks(): ReadonlyMap<string, Link> {
    return this.#itemLovLinks;
  }

  getLovLinks(): ReadonlyMap<string, Link> {
    return this.#lovLinks;
  }

  /** Whether another attribute's value selects this one's list of values. */
  isChildLov(attribute: Attribute | string): boolean {
    const resolved = typeof attribute === 'string' ? this.getAttribute(attribute) : attribute;
    return resolved?.lov?.parentLov !== undefined;
  }

  isParentLov(path: string): boolean {
    return this.getChildLovAtttributes(path).length > 0;
  }

  /** Returns the paths of the attributes whose lists of values depend on this attribute's value. */
  getChildLovAtttributes(path: string): readonly string[] {
    const dot = path.indexOf('.');
    const owner = dot < 0 ? this : this.children.get(path.slice(0, dot));
    const prefix = path.slice(0, dot + 1);
    const name = path.slice(dot + 1);
    return [...(owner?.attributes.values() ?? [])]
      .filter((attribute) => attribute.lov?.parentLov === name)
      .map((attribute) => prefix + attribute.name);
  }
}
