import type { FetchByKeysParameters, FetchListParameters, ItemMetadata } from '../contract.ts';
import type { FilterOptions } from '../filter/definition.ts';

/** Parameters with the range of the requested rows. */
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
  /** Only set for `fetchFirst`. */
  readonly fetchOptions?: FilterOptions | undefined;
}

export interface RestResponse {
  readonly status: number;
  readonly headers: Headers;
  /** Undefined if it isn't JSON. */
  readonly body: unknown;
}

/** `keys` and `metadata` are in the order of `data`. Keys that are missing in both are read from the rows. */
export interface RestRows<Row = unknown> {
  readonly data: readonly Row[];
  readonly keys?: readonly unknown[] | undefined;
  readonly metadata?: readonly ItemMetadata[] | undefined;
  /** If undefined, these are the last rows. */
  readonly hasMore?: boolean | undefined;
  readonly totalSize?: number | undefined;
}

/** Translates between the provider and its service. The arguments of both functions are read-only. */
export interface FetchTransforms<Type extends FetchType = FetchType, Row = unknown> {
  /**
   * By default, the URL is fetched unchanged. Values in a URL must be encoded, preferably with `URLSearchParams`. The
   * signal of the returned request can abort the fetch, which then rejects.
   */
  request?(details: RequestDetails<Type>): Request | Promise<Request>;
  /** By default, the body itself contains the rows. */
  response?(response: RestResponse): RestRows<Row> | Promise<RestRows<Row>>;
}

export type RestTransforms<Row = unknown> = {
  readonly [Type in FetchType]?: FetchTransforms<Type, Row>;
};
