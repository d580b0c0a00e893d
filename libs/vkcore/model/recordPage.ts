import type { QueryValues } from '../util/values.ts';
import type { QueryParam } from './queryParam.ts';
import type { ShapedTypeDefinition } from './shapedTypeDefinition.ts';
import type { DynamicSort } from './urlDefinition.ts';

/**
 * Which records of a type are wanted, in which order, and from where to where. All of the core hands it on in this form;
 * public methods whose positions are fixed translate at their door.
 */
export interface RecordPage {
  readonly queryNames?: readonly string[] | undefined;
  readonly queryValues?: QueryValues | undefined;
  /** Name of one of the shape's orders. */
  readonly orderBy?: string | undefined;
  readonly offset?: number | undefined;
  readonly limit?: number | undefined;
  /** Conditions chosen at run time, which win over those of the queries. */
  readonly dynamicParams?: readonly QueryParam[] | undefined;
  /** Wins over `orderBy`. */
  readonly sort?: readonly DynamicSort[] | undefined;
}

/** A page as a type's own service is asked for it. */
export interface ShapedPage extends RecordPage {
  readonly shape: ShapedTypeDefinition;
  /** The type's own address when left out. */
  readonly endpoint?: string | undefined;
  readonly excludesChildren?: boolean | undefined;
}
