import type { RecordValues } from '../../util/values.ts';
import type { SortEntry } from '../query/criteria.ts';

/** One condition, or a group of them. */
export interface GQLCriterion {
  readonly attribute?: string;
  readonly op?: string;
  readonly value?: unknown;
  readonly value2?: unknown;
  readonly values?: readonly unknown[];
  readonly criteria?: readonly GQLCriterion[];
}

export interface GQLSavedSearch {
  readonly queryUuid: string;
  readonly name: string;
  readonly isDefault?: boolean;
  readonly sort?: readonly SortEntry[];
  readonly query?: GQLCriterion;
}

/** A value of a list: its code, or that under `LookupCode` with its `Meaning`. */
export type GQLChoice = string | number | RecordValues;

export type GQLProperties = Readonly<Record<string, GQLProperty>>;

/** An attribute, or a child collection. */
export interface GQLProperty {
  readonly title?: string;
  readonly 'x-sortable'?: boolean;
  readonly enum?: readonly GQLChoice[];
  /** The property whose value selects a part of the list. */
  readonly 'x-parentChoiceList'?: string;
  /** For each choice of that property, by its place: the places of the own ones that go with it. */
  readonly 'x-choiceListMapping'?: readonly (readonly number[])[];
  readonly items?: { readonly properties?: GQLProperties };
}

export interface GQLTypeJson {
  readonly title?: string;
  readonly 'x-titlePlural'?: string;
  readonly type?: string;
  readonly required?: readonly string[];
  readonly properties?: GQLProperties;
  readonly 'x-savedSearches'?: readonly GQLSavedSearch[];
  readonly 'x-gqlTypeName'?: string;
  readonly 'x-primaryKey'?: string;
  readonly 'x-restResourceName'?: string;
  readonly 'x-alternateKeys'?: readonly string[];
}

/** What the GraphQL service tells of its types. */
export interface GQLDescribe {
  readonly version?: string;
  /** Of its texts. The device adds it. */
  readonly language?: string;
  /** By resource, never by an alias. */
  readonly definitions: Readonly<Record<string, GQLTypeJson>>;
}
