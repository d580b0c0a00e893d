import { observable } from 'kxs/kxobservable';
import { say } from '../../i18n/nearby.ts';
import type { MapPoint } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';
import { announce } from '../../shell/accessibility.ts';
import type { Area } from './areaSearch.ts';
import { pinIdOf } from './geo.ts';
import type { ListPanel, ListPlace } from './listPanel.ts';
import { indexPins, type LocatedRecord, sortList, toMarker } from './locatedRecords.ts';
import type { NearbyFilter } from './nearbyFilter.ts';
import type { PinCards } from './pinCards.ts';
import { placeStrip } from './pinStrip.ts';
import type { MapPlace, ShownMap } from './shownMap.ts';

/** State of the screen when the user left it, or when the connection was lost. It is restored afterwards. */
export interface NearbyPlace {
  readonly map: MapPlace;
  readonly area: Area;
  /** Undefined if the search had failed or wasn't complete. */
  readonly found: readonly LocatedRecord[] | undefined;
  /** The record whose card was visible. */
  readonly chosen: LocatedRecord | undefined;
  readonly list: ListPlace;
  /** The address that the user searched for. Empty if the map shows another place. */
  readonly town: string;
}

interface Places {
  readonly map: ShownMap;
  readonly listPanel: ListPanel;
  readonly pinCards: PinCards;
  readonly filter: NearbyFilter;
  findPage(): HTMLElement | undefined;
}

/** Records of the searched area. They appear on the map, in the list, and on the cards of the selected pin. */
export class FoundRecords {
  /** Undefined until the search is complete. */
  readonly all = observable<readonly LocatedRecord[] | undefined>(undefined);

  #markerCoordinatesMap: ReturnType<typeof indexPins> = new Map();

  constructor(private readonly places: Places) {}

  show(found: readonly LocatedRecord[]): void {
    this.places.listPanel.show(this.#take(found));
    announce(say('nearby.FOUND', found.length));
  }

  /** Replaces the shown records with newer ones. */
  refresh(found: readonly LocatedRecord[]): void {
    const { map, listPanel, pinCards } = this.places;
    const chosen = pinCards.current.peek();
    listPanel.list.refresh(this.#take(found));
    map.removeMarkers();
    this.addPins(found);
    if (chosen) this.showCards(chosen.geoCoords, chosen);
  }

  clear(): void {
    const { map, listPanel } = this.places;
    this.all.value = undefined;
    this.#markerCoordinatesMap = new Map();
    this.closeCards();
    listPanel.close();
    listPanel.show([]);
    map.removeMarkers();
  }

  addPins(records: readonly LocatedRecord[]): void {
    const { map, filter } = this.places;
    map.addMarkers(records.map((record) => toMarker(record, filter.find(record.objectName))));
  }

  /** Shows the cards of the pin at this point. The first one is visible unless a record is given. */
  showCards(point: MapPoint, record?: LocatedRecord): void {
    const { map, pinCards } = this.places;
    const records = this.#markerCoordinatesMap.get(pinIdOf(point)) ?? [];
    map._updatePinCSS(records.length > 0 ? point : null);
    pinCards._renderCarousel(records, record);
    const page = this.places.findPage();
    if (page) void placeStrip(page, pinCards.currentCarouselItemIndex.peek());
  }

  closeCards(): void {
    this.places.pinCards.close();
    this.places.map._updatePinCSS(null);
  }

  #take(found: readonly LocatedRecord[]): readonly LocatedRecord[] {
    const records = sortList(found, (record) => this.places.listPanel.list.titleOf(record));
    this.#markerCoordinatesMap = indexPins(records);
    this.all.value = records;
    return records;
  }
}
