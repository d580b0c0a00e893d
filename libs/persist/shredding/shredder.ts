/** A body cut into its resources. */
export interface ShreddedData {
  /** Of the store that keeps them. */
  readonly name: string;
  readonly resourceIdentifier?: string | null;
  readonly keys: readonly unknown[];
  readonly data: readonly unknown[];
  readonly resourceType: 'single' | 'collection';
  /** There may be others: the body could not be read, or is one page of several. */
  readonly isPart?: boolean;
}

export type Shredder = (response: Response) => Promise<readonly ShreddedData[]>;
export type Unshredder = (shredded: readonly ShreddedData[], response: Response) => Promise<Response>;

/** How the resources of an endpoint differ from what the store keeps. */
export interface DataMapping {
  map(resource: unknown): unknown;
  unmap(stored: unknown): unknown;
}

/** What the store keeps of the resources. */
export const _mapData = (keys: readonly unknown[], data: readonly unknown[], mapping?: DataMapping) => ({
  keys,
  data: mapping ? data.map((resource) => mapping.map(resource)) : data,
});

/** What the endpoint sends of the stored rows. */
export const _unmapData = (keys: readonly unknown[], data: readonly unknown[], mapping?: DataMapping) => ({
  keys,
  data: mapping ? data.map((stored) => mapping.unmap(stored)) : data,
});

export function theOnly(shredded: readonly ShreddedData[]): ShreddedData {
  const [element, ...more] = Array.isArray(shredded) ? shredded : [];
  if (!element || more.length > 0) throw new Error('shredded data is not in the correct format.');
  return element;
}

/** One resource that was sent by itself goes back by itself. */
export const isAlone = ({ data, resourceType }: ShreddedData): boolean =>
  data.length === 1 && resourceType === 'single';
