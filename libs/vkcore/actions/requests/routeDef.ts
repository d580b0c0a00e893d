import type { QueryParamValues } from '../../model/queryParam.ts';
import type { Row } from '../../model/row.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import type { QueryValues, RecordValues } from '../../util/values.ts';

/** Which of a type's queries to run, and with what. */
export interface QuerySelection {
  readonly name?: readonly (string | undefined)[] | undefined;
  /** By parameter. "$key" stands for the type's primary key, "$search" for all parameters without a value. */
  readonly params?: QueryValues | undefined;
  /** From parameters to the fields of the request's row that fill them. */
  readonly fieldMapping?: Readonly<Record<string, string>> | undefined;
  readonly dynamicParams?: readonly QueryParamValues[] | undefined;
}

/** What the user chose for a list, and what only the search service understands. */
export interface SearchCriteria {
  /** A saved search, which then decides what is listed. */
  readonly queryId?: string | undefined;
  readonly searchText?: string | undefined;
  readonly sort?: readonly DynamicSort[] | undefined;
  readonly queryCriteria?: readonly unknown[] | undefined;
  readonly aggregations?: readonly unknown[] | undefined;
  /** False when the criteria are the search service's own, such as those of a chart: they go as they are. */
  readonly processQparams?: boolean | undefined;
}

/** How a request goes its way. Screens say this of the request, or of its `elastic` part. */
export interface SourceOptions {
  /** The server's answer is not kept on the device. */
  readonly doNotStoreResponse?: boolean | undefined;
  /** The device is not asked. */
  readonly directRemote?: boolean | undefined;
}

/** What a screen says of the records that it wants, as far as reading them needs it. */
export interface RouteDef extends SourceOptions {
  /** The object type, or a feature that stands for one. */
  readonly objectName: string;
  readonly query?: QuerySelection | undefined;
  /** The record concerned, or its values: the wanted one itself, or the one that the wanted ones belong to. */
  readonly row?: Row | RecordValues | undefined;
  /** For records that belong to another one: where that one is from. */
  readonly context?: { readonly parentState?: { readonly objectName: string } } | undefined;
  /** "m2m" for records that are related in both directions. Other values concern the state that shows the records. */
  readonly type?: string | undefined;
  /** Whether the search service is to answer, where there is one. */
  readonly useElastic?: boolean | undefined;
  readonly elastic?: (SearchCriteria & SourceOptions) | undefined;
  /** Lists only what shares the row's account. */
  readonly smartAccess?: boolean | undefined;
  /** Name of one of the type's orders. */
  readonly orderBy?: string | undefined;
  readonly offset?: number | undefined;
  readonly limit?: number | undefined;
  /** Only the device is asked. */
  readonly local?: boolean | undefined;
  /** The app reads the record for itself. It is none that the user has opened. */
  readonly isForApp?: boolean | undefined;
}

/** A request as it was sent. Of two answers under one key, the one with the higher number counts. */
export interface SentRequest extends RouteDef {
  readonly id: number;
}
