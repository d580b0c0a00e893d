import { observable } from 'kxs/kxobservable';
import { actions, log, state } from 'vkcore';
import type { MapPoint } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';
import { type LocatedRecord, locate, type NearbyType, objectToGeoAttrMap } from './locatedRecords.ts';

/** The most records of one type. The service sends the nearest ones. */
const limit = 200;

/** In turn, so that an answer to the search before comes where nobody looks any more. */
const statePaths = ['nearby1', 'nearby2', 'nearby3', 'nearby4'] as const;

export interface Area {
  readonly center: MapPoint;
  /** In miles. */
  readonly radius: number;
}

/** A type that takes part, with the saved search whose records it shows. */
export interface SearchedType {
  readonly objectName: NearbyType;
  readonly queryId: string;
}

export interface AreaListener {
  /** The records of one type have come. */
  onAnswer(records: readonly LocatedRecord[]): void;
  /** All types have answered, or failed. */
  onEnd(records: readonly LocatedRecord[]): void;
  /** All types have answered again. */
  onRenewed(records: readonly LocatedRecord[]): void;
  /** Marks or values of records have changed since. */
  onChange(): void;
}

interface Answers {
  onAnswer?(records: readonly LocatedRecord[]): void;
  onEnd(records: readonly LocatedRecord[], hasFailed: boolean): void;
}

function toRequest({ objectName, queryId }: SearchedType, { center, radius }: Area): actions.RouteDef {
  const attribute = objectToGeoAttrMap[objectName];
  const { latitude, longitude } = center;
  const place = { direction: 'ascending', distanceUnit: 'mi', latitude, longitude };
  return {
    objectName,
    limit,
    elastic: {
      queryId,
      sort: [{ attribute, ...place }],
      queryCriteria: [{ op: '$geod', attribute, distance: radius, ...place }],
      doNotStoreResponse: true,
      directRemote: true,
    },
  };
}

/** Looks for the records of several types in an area. A new search takes the place of the one before. */
export class AreaSearch {
  readonly loadingDataForSearchedArea = observable(false);
  /** Not all types have answered. */
  readonly hasFailed = observable(false);

  /** The latest one that was searched. */
  area: Area | undefined;

  #searchCallCount = 0;
  #savedSearchUnsubscribers: readonly (() => void)[] = [];

  constructor(private readonly listener: AreaListener) {}

  start(area: Area, types: readonly SearchedType[]): void {
    this.hasFailed.value = false;
    this.loadingDataForSearchedArea.value = types.length > 0;
    this.#ask(area, types, {
      onAnswer: (records) => this.listener.onAnswer(records),
      onEnd: (records, hasFailed) => {
        this.hasFailed.value = hasFailed;
        this.loadingDataForSearchedArea.value = false;
        this.listener.onEnd(records);
      },
    });
  }

  /** For callers that have the records already, and go on with them until newer ones have come. */
  renew(area: Area, types: readonly SearchedType[]): void {
    this.#ask(area, types, {
      onEnd: (records, hasFailed) => {
        if (!hasFailed) this.listener.onRenewed(records);
      },
    });
  }

  #ask(area: Area, types: readonly SearchedType[], { onAnswer, onEnd }: Answers): void {
    this.#unsubscribe();
    this.area = area;
    this.#searchCallCount = (this.#searchCallCount + 1) % statePaths.length;
    const awaited = new Set(types.map(({ objectName }) => objectName));
    const found: LocatedRecord[] = [];
    let hasFailed = false;

    const answer = (objectName: NearbyType, entry: state.State['list'][string] | undefined) => {
      if (!state.isSettled(entry)) return;
      const { stage, data, error } = entry;
      if (!awaited.delete(objectName)) {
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
      if (awaited.size === 0) onEnd(found, hasFailed);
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

  /** Where the store has the records of a type. */
  keyOf(type: NearbyType): string {
    return `${type}_${statePaths[this.#searchCallCount]}`;
  }

  /** Nobody waits for the answers any more. */
  end(): void {
    this.#unsubscribe();
    this.loadingDataForSearchedArea.value = false;
  }

  #unsubscribe(): void {
    for (const unsubscribe of this.#savedSearchUnsubscribers) unsubscribe();
    this.#savedSearchUnsubscribers = [];
  }
}
