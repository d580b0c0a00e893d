import type { RecordValues } from '../../util/values.ts';
import type { SortEntry } from '../query/criteria.ts';

/** A single condition, or a group of conditions. */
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

/** A value in a choice list: only its code, or a record with the code in `LookupCode` and its text in `Meaning`. */
export type GQLChoice = string | number | RecordValues;

export type GQLProperties = Readonly<Record<string, GQLProperty>>;

/** An attribute, or a child collection. */
export interface GQLProperty {
  readonly title?: string;
  readonly 'x-sortable'?: boolean;
  readonly enum?: readonly GQLChoice[];
  /** Name of the property whose value determines which choices are available. */
  readonly 'x-parentChoiceList'?: string;
  /** For each choice of the parent list, the indexes of the choices in this list that belong to it. */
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

/** The GraphQL service's description of its types. */
export interface GQLDescribe {
  readonly version?: string;
  /** Language of the texts. Added by the device. */
  readonly language?: string;
  /** By resource name, never by alias. */
  readonly definitions: Readonly<Record<string, GQLTypeJson>>;
}
