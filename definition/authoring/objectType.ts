import type { ActionId } from '../actions.ts';
import type { AttributeValue } from './attributes.ts';
import type { Card } from './card.ts';
import type { Labels, Resource } from './resource.ts';

type Operator = 'equals' | 'notequals' | 'startswith' | 'contains' | 'gt' | 'lt' | 'gte' | 'lte' | 'between' | 'in';

/** Condition of a query. If it has no value, callers must provide one, or the condition is ignored. */
export interface Condition<Name extends string = string> {
  readonly id: Name;
  readonly operator: Operator;
  readonly value?: AttributeValue;
  readonly conjunction?: 'or';
}

export const where = <Name extends string>(id: Name, operator: Operator, value?: AttributeValue): Condition<Name> => ({
  id,
  operator,
  ...(value !== undefined && { value }),
});

/** Relation between records of this type and those of another type. */
export interface Relation {
  readonly name: string;
  readonly type: '12m' | 'm21' | 'm2m';
  readonly sourceKey: string;
  readonly targetKey: string;
  /** Attribute that shows the name of the other record, and the other record's attribute from which it's copied. */
  readonly title?: readonly [here: string, there: string];
  /** Other attributes that are copied from the other record. */
  readonly also?: readonly (readonly [here: string, there: string])[];
  /** Title of the section with the related records, if the type's label would be too broad. */
  readonly label?: string;
}

/** One-to-many relation: records of another type refer to a record of this type. */
export const hasMany = (name: string, sourceKey: string, targetKey: string, label?: string): Relation => ({
  name,
  type: '12m',
  sourceKey,
  targetKey,
  ...(label && { label }),
});

/** Many-to-one relation: each record of this type refers to a record of another type. */
export const belongsTo = (
  name: string,
  sourceKey: string,
  targetKey: string,
  title?: Relation['title'],
  ...also: NonNullable<Relation['also']>
): Relation => ({
  name,
  type: 'm21',
  sourceKey,
  targetKey,
  ...(title && { title }),
  also,
});

/**
 * Many-to-many relation: a child collection of this type connects the records. The source key is
 * "collection.attribute".
 */
export const manyToMany = (
  name: string,
  sourceKey: string,
  targetKey: string,
  title: NonNullable<Relation['title']>,
  ...also: NonNullable<Relation['also']>
): Relation => ({
  name,
  type: 'm2m',
  sourceKey,
  targetKey,
  title,
  also,
});

/** Object type of the app. It contains the records of a resource, or only those that match `only`. */
export interface ObjectType<Name extends string = string> {
  /** First part of the IDs of the type's shapes, which are sets of fields that the app loads together. */
  readonly id: string;
  /** Name of the type in the rest of the app. */
  readonly name: string;
  readonly labels: Labels;
  readonly resource: Resource;
  readonly only: readonly { readonly attribute: Name; readonly value: string }[];
  /** Initial values of new records, if they differ from other types of the same resource. */
  readonly defaults?: Readonly<Partial<Record<Name, AttributeValue>>>;
  /** Attributes of the resource that this type doesn't use. */
  readonly without: readonly Name[];
  /** Attribute by which items of other records refer to a record, if it isn't the key. */
  readonly referredBy?: Name;
  /** Attributes that represent a record if there is little space. The first is the title. */
  readonly display: readonly Name[];
  /** Attributes that a text search includes. */
  readonly search: readonly Name[];
  /** Attributes below the title in search results. Default: the rest of `display`. */
  readonly searchResult?: Pick<Card<Name>, 'places' | 'shownAs'>;
  readonly related: readonly Relation[];
  /** Queries by name, in addition to those that every type has. "default" adds conditions to the default list. */
  readonly queries: Readonly<Record<string, readonly Condition<Name>[]>>;
  /** Attributes by which lists can be sorted. The first is the default. A leading "-" means descending. */
  readonly orders: readonly (Name | `-${Name}`)[];
  /** Name of the icon. */
  readonly icon: string;
  readonly card: Card<Name>;
  /** Attributes at the top of a record's page, in addition to those on its card. */
  readonly alsoInHead?: Card<Name>['places'];
  /** Attributes at the top of a record's page, if they differ from the card. */
  readonly head?: Pick<Card<Name>, 'places' | 'shownAs'>;
  /** First facts on a record's page. All others follow. */
  readonly firstFacts: readonly Name[];
  /** Related types whose records are counted on a record's page. */
  readonly counted?: readonly string[];
  /** Numbers that identify the reports to which a record's page links. */
  readonly reports?: readonly string[];
  /** Set this if the news service may have news about the records. */
  readonly isInNews?: true;
  /** Set this if records can be invitations, which users answer on the record's page. */
  readonly canBeInvitation?: true;
  /** Attributes that describe a record's recurrence in forms. */
  readonly recurrence?: readonly string[];
  /** Set this if a record's page contains the document that was proposed to the customer. */
  readonly hasProposal?: true;
  /** Attributes that lists need in addition to those on the cards. */
  readonly alsoInLists: readonly Name[];
  readonly actions: readonly ActionId[];
  /** Expressions that decide for which records an action is available. */
  readonly actionConditions?: Readonly<Partial<Record<ActionId, string>>>;
  readonly isOnNavigator: boolean;
  /** Type of the parent record, if both records are created in one form. Its fields come first. */
  readonly parentInForm?: ObjectType;
  /**
   * Fields of the form in their order, if it doesn't contain all attributes. Some names are fields of the app, not
   * attributes.
   */
  readonly form?: readonly string[];
  /**
   * Set this if the type lists records that also belong to another type. They are created and searched as that type.
   */
  readonly isSecondView?: true;
  /**
   * Set this if the app reads the records in the background, so that a read doesn't count as a record that the user has
   * opened.
   */
  readonly ignoreSmartAccess?: true;
}

type Optional =
  'only' | 'without' | 'firstFacts' | 'search' | 'related' | 'queries' | 'alsoInLists' | 'actions' | 'isOnNavigator';
type TypeFacts<Name extends string> = Omit<ObjectType<Name>, Optional | 'resource' | 'name' | 'labels'> &
  Partial<Pick<ObjectType<Name>, Optional | 'name' | 'labels'>>;

export function objectType<Name extends string>(
  resource: Resource<Name>,
  facts: TypeFacts<NoInfer<Name>>,
): ObjectType<Name> {
  return {
    name: resource.name,
    labels: resource.labels,
    resource,
    only: [],
    without: [],
    firstFacts: [],
    search: facts.display,
    related: [],
    queries: {},
    alsoInLists: [],
    actions: resource.isWritable ? ['edit', 'delete'] : [],
    isOnNavigator: true,
    ...facts,
  };
}
