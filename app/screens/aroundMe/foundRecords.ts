import { Context } from 'kxs/kxcontext';
import { observable } from 'kxs/kxobservable';
import { say } from '../../i18n/nearby.ts';
import type { MapPoint } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';
import { announce } from '../../shell/accessibility.ts';
import type { Area } from './areaSearch.ts';
import { pinIdOf } from './geo.ts';
import type { ListPanel, ListSnapshot } from './listPanel.ts';
import { indexPins, type LocatedRecord, sortList, toMarker } from './locatedRecords.ts';
import type { NearbyFilter } from './nearbyFilter.ts';
import type { PinCards } from './pinCards.ts';
import { placeStrip } from './pinStrip.ts';
import type { MapSnapshot, ShownMap } from './shownMap.ts';

/** State of the screen when the user left it, or when the connection was lost. It is restored afterwards. */
export interface NearbySnapshot {
  readonly map: MapSnapshot;
  readonly area: Area;
  /** Undefined if the search had failed or wasn't complete. */
  readonly foundRecords: readonly LocatedRecord[] | undefined;
  /** The record whose card was visible. */
  readonly visibleRecord: LocatedRecord | undefined;
  /** Ids of the pins whose cards were shown. */
  readonly pinIds: readonly string[];
  readonly list: ListSnapshot;
  /** The address that the user searched for. Empty if the map shows another place. */
  readonly searchedAddress: string;
}

interface ScreenParts {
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

  constructor(private readonly parts: ScreenParts) {}

  show(found: readonly LocatedRecord[]): void {
    this.parts.listPanel.show(this.#setRecords(found));
    announce(say('nearby.FOUND', found.length));
    void this.#avoidControls();
  }

  /** Replaces the shown records with newer ones. */
  refresh(found: readonly LocatedRecord[]): void {
    const { map, listPanel, pinCards } = this.parts;
    const visibleRecord = pinCards.current.peek();
    const { pinIds } = pinCards;
    listPanel.list.refresh(this.#setRecords(found));
    map.removeMarkers();
    this.addPins(found);
    if (visibleRecord) this.showCards(visibleRecord.geoCoords, visibleRecord, pinIds);
  }

  clear(): void {
    const { map, listPanel } = this.parts;
    this.all.value = undefined;
    this.#markerCoordinatesMap = new Map();
    this.closeCards();
    listPanel.close();
    listPanel.show([]);
    map.removeMarkers();
  }

  addPins(records: readonly LocatedRecord[]): void {
    const { map, filter } = this.parts;
    map.addMarkers(records.map((record) => toMarker(record, filter.find(record.objectName))));
  }

  /**
   * Shows the cards of the records at a point, or at all points of a merged pin. By default, the first card is visible.
   */
  showCards(point: MapPoint, record?: LocatedRecord, pinIds: Iterable<string> = [pinIdOf(point)]): void {
    const { map, pinCards } = this.parts;
    const records = [...pinIds].flatMap((id) => this.#markerCoordinatesMap.get(id) ?? []);
    map._updatePinCSS(records.length > 0 ? point : null);
    pinCards._renderCarousel(records, record);
    const page = this.parts.findPage();
    if (page) void this.#placeCards(page, records.length > 0 ? point : undefined);
  }

  closeCards(): void {
    this.parts.pinCards.close();
    this.parts.map._updatePinCSS(null);
  }

  /** Scrolls to the visible card. Moves the map if the cards cover the selected pin, which happens with large text. */
  async #placeCards(page: HTMLElement, point: MapPoint | undefined): Promise<void> {
    const { map, pinCards } = this.parts;
    await placeStrip(page, pinCards.currentCarouselItemIndex.peek());
    const [head, foot] = ['head', 'foot'].map((name) => page.querySelector(`.around-me-${name}`));
    if (!head || !foot || !point) return;
    map.reveal(point, head.getBoundingClientRect().bottom, foot.getBoundingClientRect().top);
  }

  async #avoidControls(): Promise<void> {
    const page = this.parts.findPage();
    if (!page) return;
    // Waits for the button that opens the list, which appears together with the first records.
    await Context.getContext(page).getBusyContext().whenReady();
    this.parts.map.avoidControls([...page.querySelectorAll('.around-me-float, .around-me-locate, .spatial-map-zoom')]);
  }

  #setRecords(found: readonly LocatedRecord[]): readonly LocatedRecord[] {
    const records = sortList(found, (record) => this.parts.listPanel.list.titleOf(record));
    this.#markerCoordinatesMap = indexPins(records);
    this.all.value = records;
    return records;
  }
}
