import { observable } from 'kxs/kxobservable';
import { actions, log, state } from 'vkcore';
import type { MapPoint } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';
import { type LocatedRecord, locate, type NearbyType, objectToGeoAttrMap } from './locatedRecords.ts';

/** Maximum number of records of each type. The service returns the nearest ones. */
export const limit = 200;

/** Whether an area may contain more records than were found there. */
export const hasReachedLimit = (records: readonly LocatedRecord[] = []): boolean =>
  Object.keys(objectToGeoAttrMap).some(
    (type) => records.filter(({ objectName }) => objectName === type).length >= limit,
  );

/** Keys in the state store. Each search uses the next one, so that late answers to the previous search are ignored. */
const statePaths = ['nearby1', 'nearby2', 'nearby3', 'nearby4'] as const;

export interface Area {
  readonly center: MapPoint;
  /** In miles. */
  readonly radius: number;
}

/** A type to search for, with the saved search that selects its records. */
export interface SearchedType {
  readonly objectName: NearbyType;
  readonly queryId: string;
}

export interface AreaListener {
  /** Called when the records of one type arrive. */
  onAnswer(records: readonly LocatedRecord[]): void;
  /** Called when all types have answered or failed. */
  onEnd(records: readonly LocatedRecord[]): void;
  /** Called after `refresh`, when all types have answered. */
  onRefreshed(records: readonly LocatedRecord[]): void;
  /** Called when found records change after the search. */
  onChange(): void;
}

interface Answers {
  onAnswer?(records: readonly LocatedRecord[]): void;
  onEnd(records: readonly LocatedRecord[], hasFailed: boolean): void;
}

function toRequest({ objectName, queryId }: SearchedType, { center, radius }: Area): actions.RouteDef {
  const attribute = objectToGeoAttrMap[objectName];
  const { latitude, longitude } = center;
  const positionSettings = { direction: 'ascending', distanceUnit: 'mi', latitude, longitude };
  return {
    objectName,
    limit,
    elastic: {
      queryId,
      sort: [{ attribute, ...positionSettings }],
      queryCriteria: [{ op: '$geod', attribute, distance: radius, ...positionSettings }],
      doNotStoreResponse: true,
      directRemote: true,
    },
  };
}

/** Searches an area for records of several types. A new search replaces the previous one. */
export class AreaSearch {
  readonly loadingDataForSearchedArea = observable(false);
  /** True when the search failed for at least one type. */
  readonly hasFailed = observable(false);

  /** The last searched area. */
  area: Area | undefined;

  #searchCallCount = 0;
  #savedSearchUnsubscribers: readonly (() => void)[] = [];

  constructor(private readonly listener: AreaListener) {}

  start(area: Area, types: readonly SearchedType[]): void {
    this.hasFailed.value = false;
    this.loadingDataForSearchedArea.value = types.length > 0;
    this.#search(area, types, {
      onAnswer: (records) => this.listener.onAnswer(records),
      onEnd: (records, hasFailed) => {
        this.hasFailed.value = hasFailed;
        this.loadingDataForSearchedArea.value = false;
        this.listener.onEnd(records);
      },
    });
  }

  /** Repeats a search in the background, while the caller still shows the previous records. */
  refresh(area: Area, types: readonly SearchedType[]): void {
    this.#search(area, types, {
      onEnd: (records, hasFailed) => {
        if (!hasFailed) this.listener.onRefreshed(records);
      },
    });
  }

  #search(area: Area, types: readonly SearchedType[], { onAnswer, onEnd }: Answers): void {
    this.#unsubscribe();
    this.area = area;
    this.#searchCallCount = (this.#searchCallCount + 1) % statePaths.length;
    const pendingTypes = new Set(types.map(({ objectName }) => objectName));
    const found: LocatedRecord[] = [];
    let hasFailed = false;

    const answer = (objectName: NearbyType, entry: state.State['list'][string] | undefined) => {
      if (!state.isSettled(entry)) return;
      const { stage, data, error } = entry;
      if (!pendingTypes.delete(objectName)) {
        this.listener.onChange();
        return;
      }
      if (stage === 'failed') {
        log.VKCoreLogger.getLogger().error(
          `aroundMe : SavedSearch Result Subscription failed for ${objectName}`,
          error,
        );
        hasFailed = true;
      } else {
        const records = locate(data?.rows ?? [], objectName, area.center);
        found.push(...records);
        if (records.length > 0) onAnswer?.(records);
      }
      if (pendingTypes.size === 0) onEnd(found, hasFailed);
    };
    this.#savedSearchUnsubscribers = types.map(({ objectName }) =>
      state.follow(
        ({ list }) => list[this.keyOf(objectName)],
        (entry) => answer(objectName, entry),
      ),
    );
    for (const type of types) {
      void state.store.dispatch(actions.fetch(this.keyOf(type.objectName), toRequest(type, area)));
    }
  }

  /** Returns the key of a type's records in the state store. */
  keyOf(type: NearbyType): string {
    return `${type}_${statePaths[this.#searchCallCount]}`;
  }

  /** Stops listening for answers. */
  end(): void {
    this.#unsubscribe();
    this.loadingDataForSearchedArea.value = false;
  }

  #unsubscribe(): void {
    for (const unsubscribe of this.#savedSearchUnsubscribers) unsubscribe();
    this.#savedSearchUnsubscribers = [];
  }
}
