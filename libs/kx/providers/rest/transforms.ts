import type { FetchByKeysParameters, FetchListParameters, ItemMetadata } from '../contract.ts';
import type { FilterOptions } from '../filter/definition.ts';

/** The rows that a request asks for. */
export interface BlockParameters extends FetchListParameters {
  readonly offset: number;
  readonly size: number;
}

interface ParametersOfFetch {
  readonly fetchFirst: BlockParameters;
  readonly fetchByKeys: FetchByKeysParameters;
}

export type FetchType = keyof ParametersOfFetch;

export interface RequestDetails<Type extends FetchType = FetchType> {
  readonly url: string;
  readonly fetchType: Type;
  readonly fetchParameters: ParametersOfFetch[Type];
  /** Of blocks of rows only. */
  readonly fetchOptions?: FilterOptions | undefined;
}

export interface RestResponse {
  readonly status: number;
  readonly headers: Headers;
  /** Undefined when it is not JSON. */
  readonly body: unknown;
}

/** `keys` and `metadata` are parallel to `data`. Keys that both leave out are read from the rows. */
export interface RestRows<Row = unknown> {
  readonly data: readonly Row[];
  readonly keys?: readonly unknown[] | undefined;
  readonly metadata?: readonly ItemMetadata[] | undefined;
  /** Without it, these rows are the last ones. */
  readonly hasMore?: boolean | undefined;
  readonly totalSize?: number | undefined;
}

/** Translates between the provider and its service. Both are given what they may not change. */
export interface FetchTransforms<Type extends FetchType = FetchType, Row = unknown> {
  /**
   * Without it, the URL is read as it stands. What it puts into a URL it encodes, best by `URLSearchParams`. The signal
   * of its request may end the fetch, which then fails.
   */
  request?(details: RequestDetails<Type>): Request | Promise<Request>;
  /** Without it, the body itself holds the rows. */
  response?(response: RestResponse): RestRows<Row> | Promise<RestRows<Row>>;
}

export type RestTransforms<Row = unknown> = {
  readonly [Type in FetchType]?: FetchTransforms<Type, Row>;
};
