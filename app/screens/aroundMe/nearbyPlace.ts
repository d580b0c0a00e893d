import type { Area } from './areaSearch.ts';
import type { ListPlace } from './listPanel.ts';
import type { LocatedRecord } from './locatedRecords.ts';
import type { MapPlace } from './shownMap.ts';

/** What the user had before them when they left the map, or when the connection went. They find it again. */
export interface NearbyPlace {
  readonly map: MapPlace;
  readonly area: Area;
  /** Undefined when the search had not ended well. */
  readonly found: readonly LocatedRecord[] | undefined;
  /** Whose card was in sight. */
  readonly chosen: LocatedRecord | undefined;
  readonly list: ListPlace;
  /** What the user has looked for to get there. Empty when that is not what the map shows. */
  readonly town: string;
}
