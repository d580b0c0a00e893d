/** A response body, split into its resources. */
export interface ShreddedData {
  /** Name of the store that contains them. */
  readonly name: string;
  readonly resourceIdentifier?: string | null;
  readonly keys: readonly unknown[];
  readonly data: readonly unknown[];
  readonly resourceType: 'single' | 'collection';
  /** True if there may be more resources: the body couldn't be read, or is one page of several. */
  readonly isPart?: boolean;
}

export type Shredder = (response: Response) => Promise<readonly ShreddedData[]>;
export type Unshredder = (shredded: readonly ShreddedData[], response: Response) => Promise<Response>;

/** Converts resources between the formats of an endpoint and of its store. */
export interface DataMapping {
  map(resource: unknown): unknown;
  unmap(stored: unknown): unknown;
}

/** Converts resources to the format of the store. */
export const _mapData = (keys: readonly unknown[], data: readonly unknown[], mapping?: DataMapping) => ({
  keys,
  data: mapping ? data.map((resource) => mapping.map(resource)) : data,
});

/** Converts stored rows to the format of the endpoint. */
export const _unmapData = (keys: readonly unknown[], data: readonly unknown[], mapping?: DataMapping) => ({
  keys,
  data: mapping ? data.map((stored) => mapping.unmap(stored)) : data,
});

export function getOnlyElement(shredded: readonly ShreddedData[]): ShreddedData {
  const [element, ...more] = Array.isArray(shredded) ? shredded : [];
  if (!element || more.length > 0) throw new Error('shredded data is not in the correct format.');
  return element;
}

/** A resource that was sent on its own is also returned on its own. */
export const isSingleResource = ({ data, resourceType }: ShreddedData): boolean =>
  data.length === 1 && resourceType === 'single';
