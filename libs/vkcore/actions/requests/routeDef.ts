import type { QueryParamValues } from '../../model/queryParam.ts';
import type { Row } from '../../model/row.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import type { QueryValues, RecordValues } from '../../util/values.ts';

/** The queries of an object type to run, and their parameters. */
export interface QuerySelection {
  readonly name?: readonly (string | undefined)[] | undefined;
  /**
   * Values by parameter name. "$key" stands for the type's primary key, "$search" for all parameters without a value.
   */
  readonly params?: QueryValues | undefined;
  /** Maps parameters to the fields of the request's row that provide their values. */
  readonly fieldMapping?: Readonly<Record<string, string>> | undefined;
  readonly dynamicParams?: readonly QueryParamValues[] | undefined;
}

/** The user's choices for a list, and options that only the search service understands. */
export interface SearchCriteria {
  /** ID of a saved search. It then determines which records are listed. */
  readonly queryId?: string | undefined;
  /** ID of a saved search. The list only leaves out records that the device can tell don't match it. */
  readonly filterId?: string | undefined;
  readonly searchText?: string | undefined;
  readonly sort?: readonly DynamicSort[] | undefined;
  readonly queryCriteria?: readonly unknown[] | undefined;
  readonly aggregations?: readonly unknown[] | undefined;
  /**
   * False if the criteria are already in the search service's own format, such as those of a chart. They are sent
   * unchanged.
   */
  readonly processQparams?: boolean | undefined;
}

/** Use of the device's storage by a request. Screens set these options on the request or on its `elastic` part. */
export interface SourceOptions {
  /** True if the device must not store the server's answer. */
  readonly doNotStoreResponse?: boolean | undefined;
  /** True to ask only the server. */
  readonly directRemote?: boolean | undefined;
}

/** A screen's request for records, with the properties that are needed to read them. */
export interface RouteDef extends SourceOptions {
  /** Name of an object type, or of a feature that stands for one. */
  readonly objectName: string;
  readonly query?: QuerySelection | undefined;
  /** The record or its values. Either the requested record itself, or the one that the requested records belong to. */
  readonly row?: Row | RecordValues | undefined;
  /** For related records: `objectName` is the type of the record that they belong to. */
  readonly context?: { readonly parentState?: { readonly objectName: string } } | undefined;
  /** "m2m" for many-to-many relations. Other values say in which part of the state the records are shown. */
  readonly type?: string | undefined;
  /** Whether to use the search service, if there is one. */
  readonly useElastic?: boolean | undefined;
  readonly elastic?: (SearchCriteria & SourceOptions) | undefined;
  /** True to list only records with the same account as the row. */
  readonly smartAccess?: boolean | undefined;
  /** Name of one of the type's sort orders. */
  readonly orderBy?: string | undefined;
  readonly offset?: number | undefined;
  readonly limit?: number | undefined;
  /** True to ask only the device. */
  readonly local?: boolean | undefined;
  /** True if the app reads the record for its own use, so it doesn't count as opened by the user. */
  readonly isForApp?: boolean | undefined;
}

/** A request with its number. Of two answers with the same key, the one with the higher number is used. */
export interface SentRequest extends RouteDef {
  readonly id: number;
}
