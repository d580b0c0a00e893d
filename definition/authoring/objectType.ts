import type { ActionId } from '../actions.ts';
import type { AttributeValue } from './attributes.ts';
import type { Card } from './card.ts';
import type { Labels, Resource } from './resource.ts';

type Operator = 'equals' | 'notequals' | 'startswith' | 'contains' | 'gt' | 'lt' | 'gte' | 'lte' | 'between' | 'in';

/** Without a value, callers have to give one, or the condition falls away. */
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

/** How records of another type belong to a record of this one. */
export interface Relation {
  readonly name: string;
  readonly type: '12m' | 'm21' | 'm2m';
  readonly sourceKey: string;
  readonly targetKey: string;
  /** What people read of the other record: the attribute here, and the one there that it is taken from. */
  readonly title?: readonly [here: string, there: string];
  /** Something else that a record here repeats of the other one once that is picked. */
  readonly also?: readonly [here: string, there: string];
}

/** Many records of another type name one of this type. */
export const has = (name: string, sourceKey: string, targetKey: string): Relation => ({
  name,
  type: '12m',
  sourceKey,
  targetKey,
});

/** Each record of this type names one of another type. */
export const belongsTo = (
  name: string,
  sourceKey: string,
  targetKey: string,
  title?: Relation['title'],
  also?: Relation['also'],
): Relation => ({
  name,
  type: 'm21',
  sourceKey,
  targetKey,
  ...(title && { title }),
  ...(also && { also }),
});

/** Records of both types meet in a child collection of this one: the source key is "collection.attribute". */
export const meets = (
  name: string,
  sourceKey: string,
  targetKey: string,
  title: NonNullable<Relation['title']>,
): Relation => ({
  name,
  type: 'm2m',
  sourceKey,
  targetKey,
  title,
});

/** What the app makes of a resource, or of those of its records that meet `only`. */
export interface ObjectType<Name extends string = string> {
  /** The first part of its shapes' ids. */
  readonly id: string;
  /** What the rest of the app calls it. */
  readonly name: string;
  readonly labels: Labels;
  readonly resource: Resource;
  readonly only: readonly { readonly attribute: Name; readonly value: string }[];
  /** What new records begin with, where that differs from other types of the resource. */
  readonly defaults?: Readonly<Partial<Record<Name, AttributeValue>>>;
  /** Attributes that mean nothing to this type. */
  readonly without: readonly Name[];
  /** What stands for a record where there is little room, the title first. */
  readonly display: readonly Name[];
  /** What a text search looks at. */
  readonly search: readonly Name[];
  /** What a search shows below a record's title. Without it, the rest of `display`. */
  readonly found?: Pick<Card<Name>, 'places' | 'shownAs'>;
  readonly related: readonly Relation[];
  /** Lists by name, beside those that every type has. "default" narrows the usual one down. */
  readonly queries: Readonly<Record<string, readonly Condition<Name>[]>>;
  /** What lists can be sorted by, the usual order first. "-" in front stands for descending. */
  readonly orders: readonly (Name | `-${Name}`)[];
  /** An icon's name. */
  readonly icon: string;
  readonly card: Card<Name>;
  /** What the head of a record's own page shows beside what its card does. */
  readonly alsoInHead?: Card<Name>['places'];
  /** What the head shows instead, where that is something else than on a card. */
  readonly head?: Pick<Card<Name>, 'places' | 'shownAs'>;
  /** The facts that a record's own page begins with. All others follow. */
  readonly firstFacts: readonly Name[];
  /** Related types of which a record's own page says how many there are. */
  readonly counted?: readonly string[];
  /** The numbers of the reports that a record's own page leads to. */
  readonly reports?: readonly string[];
  /** A news service may know of the records. */
  readonly isInNews?: true;
  /** Records may be invitations, which are answered on their own page. */
  readonly isAnswered?: true;
  /** By these attributes, forms say how a record recurs. */
  readonly recurrence?: readonly string[];
  /** A record's own page has the document that was proposed to the customer. */
  readonly hasProposal?: true;
  /** What lists need beside what their cards show. */
  readonly alsoInLists: readonly Name[];
  /** What users can do with a record. */
  readonly actions: readonly ActionId[];
  /** For which records alone an action is offered, as an expression. */
  readonly actionConditions?: Readonly<Partial<Record<ActionId, string>>>;
  readonly isOnNavigator: boolean;
  /** A record of this type is filled in together with the one that it belongs to, in one form. */
  readonly formBeginsWith?: ObjectType;
  /** What people fill in, in its order, where that is not all attributes. The app knows some fields that are none. */
  readonly form?: readonly string[];
  /** Lists some records of another type once more. They are created and searched for as those. */
  readonly isSecondView?: true;
  /** The app reads such records by itself, so a read is no sign that the user opened one. */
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
