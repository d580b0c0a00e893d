/*
 * Coordinates the map, list, pin cards, filter and address search of one screen, and selects the
 * visible page through renderState. Preparation loads types, preferences, saved searches and
 * layouts. After that, the screen either restores a snapshot or goes to the device's position, and
 * the area search hands its records to foundRecords. Leaving the screen or losing the connection
 * keeps a snapshot for the next start. Slow steps check on return whether their preparation or
 * destination is still current, so that an outdated result doesn't overwrite newer state.
 */
import { Context } from 'kxs/kxcontext';
import { LatestRequest } from 'kxs/kxlatestanswer';
import type { ModuleViewModel } from 'kxs/kxmodule';
import { computed, observable } from 'kxs/kxobservable';
import { log, Runtime, services, util } from 'vkcore';
import { checkAndDisableCopyPaste } from '../../config/emmUtils.ts';
import { showAlert } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/nearby.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import type { MapEvents, MapPoint } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { overrideBackButton } from '../../records/saving/overrideBackButton.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { announce } from '../../shell/accessibility.ts';
import { followNetwork } from '../../shell/followNetwork.ts';
import { FrontLayer } from '../../shell/frontLayer.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import type { RouterLocalStore, ScreenParameters } from '../../shell/router.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { AROUND_ME_BACK, NAVIGATION_ACTION_BACK } from '../../vocabulary/constants.ts';
import { Constants, type UserActionId } from '../../vocabulary/index.ts';
import { AddressSearch, isCurrentLocation } from './addressSearch.ts';
import { AreaSearch, hasReachedLimit, limit } from './areaSearch.ts';
import { findAvailableResources, haveGeolocation } from './eligibility.ts';
import { FilterPanel } from './filterPanel.ts';
import { FoundRecords, type NearbySnapshot } from './foundRecords.ts';
import { pinIdOf, toMiles } from './geo.ts';
import type { AddressEntry } from './geocoder.ts';
import { loadNearbyLayouts } from './layouts.ts';
import { ListPanel } from './listPanel.ts';
import type { LocatedRecord, NearbyType } from './locatedRecords.ts';
import { NearbyFilter } from './nearbyFilter.ts';
import type { NearbyRow } from './nearbyList.ts';
import { findNotice } from './notice.ts';
import { PinActions } from './pinActions.ts';
import { PinCards } from './pinCards.ts';
import { findStrip, readStrip } from './pinStrip.ts';
import { fetchSavedSearchLists } from './savedSearchLists.ts';
import { ShownMap } from './shownMap.ts';
import 'kxs/kxinputtext';
import 'kxs/kxslider';
import '../../kestrix-composites/kx-vkm/card/index.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/selector-card/index.ts';
import '../../kestrix-composites/kx-vkm/spatial-map/index.ts';
import '../../records/list/recordList.css';
import '../../shell/pageParts.css';
import './styles.css';

const subject = 'AROUND_ME';
const logAction = (id: UserActionId, properties?: object) => logGesture(id, subject, { ...properties });

export type ViewState =
  '' | 'loading' | 'error' | 'erroroffline' | 'featureobjectsdisabled' | 'missinggeolocation' | 'locationdenied';

const showFailure = (message: KeyOf<typeof say>) => showAlert({ title: say('labels.ERROR'), message: say(message) });

/** Shows customers near the user, or near another place, on a map and in a list. Works only online. */
export default class AroundMeViewModel implements ModuleViewModel {
  readonly renderState = observable<ViewState>('loading');
  readonly showFilterAction = observable(false);
  readonly showAddressSearch = observable(false);
  /** True if the connection was lost while the map was open. The map reappears when the phone is online again. */
  readonly isInterrupted = observable(false);

  /**
   * The page is passed as a function because #page is only set in connected, after this field has
   * been created.
   */
  readonly map = new ShownMap(() => this.#page);
  readonly filter = new NearbyFilter();
  readonly filterPanel = new FilterPanel(this.filter);
  readonly listPanel = new ListPanel();
  readonly addressSearch = new AddressSearch(() => this.currentLocationCoordinates !== undefined);
  /**
   * These callbacks use fields that the constructor assigns later, so they must not run before it
   * has finished.
   */
  readonly areaSearch = new AreaSearch({
    onAnswer: (records) => this.foundRecords.addPins(records),
    onEnd: (records) => this.foundRecords.show(records),
    onRefreshed: (records) => this.foundRecords.refresh(records),
    onChange: () => this.pinCards.refresh(),
  });
  readonly pinCards: PinCards;
  readonly foundRecords: FoundRecords;
  readonly pinActions: PinActions;
  readonly translate = say;
  readonly limit = limit;

  /** The last known position of the device. */
  currentLocationCoordinates: MapPoint | undefined;

  /**
   * Filled from the local store or by #leaveMap, and emptied only by #restore. While it has a
   * value, #snapshot returns it instead of describing the current map.
   */
  readonly #snapshotToRestore = observable<NearbySnapshot | undefined>(undefined);
  /**
   * During this phase #prepare has already put the old map back, so the notice treats the screen
   * as a map with a running search and not as one that is looking for the device.
   */
  readonly #isRestoring = computed(
    () => this.renderState.value === 'loading' && this.#snapshotToRestore.value !== undefined,
  );

  /**
   * The count is undefined, not 0, as long as there is no list of results, which keeps "not
   * searched yet" apart from "nothing found".
   */
  readonly notice = computed(() =>
    findNotice({
      isLocating: this.renderState.value === 'loading' && !this.#isRestoring.value,
      hasMap: this.renderState.value === '' || this.#isRestoring.value,
      isSearching: this.areaSearch.loadingDataForSearchedArea.value || this.#isRestoring.value,
      isOutsideSearchedArea: this.map.showSearchThisAreaOption.value,
      hasFailed: this.areaSearch.hasFailed.value || this.filter.isIncomplete.value,
      hasTypes: this.filter.enabledResources.value.length > 0,
      count: this.foundRecords.all.value?.length,
      isIncomplete: hasReachedLimit(this.foundRecords.all.value),
    }),
  );
  readonly showViewListButton = computed(
    () => !this.listPanel.size.value && Boolean(this.foundRecords.all.value?.length),
  );
  /** The filter and the addresses appear in front of the list and the cards, and handle the back button themselves. */
  readonly #isMapInFront = computed(
    () => !this.filterPanel.showFilter.value && !this.addressSearch.isSearchActive.value,
  );
  readonly #isListInFront = computed(() => Boolean(this.listPanel.size.value) && this.#isMapInFront.value);
  /**
   * Reads the options through their observable, so objectLabel follows changes of the filter's
   * options. An unknown or undefined type gives an empty label.
   */
  readonly labelOf = (type: NearbyType | undefined): string =>
    this.filter.filterResourceOptions.value.find(({ id }) => id === type)?.labelSingular ?? '';
  readonly showCardStrip = computed(() => this.pinCards.carouselDataObs.value.length > 0);
  readonly #areCardsInFront = computed(() => this.showCardStrip.value && this.#isMapInFront.value);
  readonly objectLabel = computed(() => this.labelOf(this.pinCards.current.value?.objectName));
  /** Position of the visible card among the cards of its pin. Empty if there is only one. */
  readonly counter = computed(() => {
    // The index starts at 0 but people count from 1: with three cards and index 1, the text is
    // built from 2 and 3.
    const { length } = this.pinCards.carouselDataObs.value;
    return length > 1 ? say('nearby.OF', this.pinCards.currentCarouselItemIndex.value + 1, length) : '';
  });

  #page: HTMLElement | undefined;
  readonly #visit: ScreenVisit;
  /** Subscriptions for the data that the first search needs. Replaced when that data has to be loaded again. */
  #preparation: ScreenVisit;
  /**
   * Becomes true only when the saved searches of all types have loaded. After a failure the map
   * still opens, but tryAgain, searchAgain and a returning connection repeat the whole
   * preparation.
   */
  #isPrepared = false;
  /**
   * Starts as true so that a screen opened offline with a snapshot counts as having just lost its
   * connection.
   */
  #wasOnline = true;
  /**
   * Identifies the user's latest destination, so that a late position of the device doesn't move the map away from it.
   */
  readonly #destination = new LatestRequest();
  readonly #localStore: RouterLocalStore;

  /**
   * The order matters: pinCards has to exist before foundRecords and pinActions, which receive it.
   * The snapshot is looked up by the same state id under which disconnected stores it.
   */
  constructor({ router, localStore }: ScreenParameters) {
    const stateId = router.getCurrentStateId();
    this.#localStore = localStore;
    this.#snapshotToRestore.value = localStore.get<{ readonly snapshot?: NearbySnapshot }>(stateId)?.snapshot;
    this.#visit = new ScreenVisit(stateId);
    this.#preparation = new ScreenVisit(stateId);
    this.pinCards = new PinCards(stateId);
    const { map, listPanel, pinCards, filter } = this;
    this.foundRecords = new FoundRecords({ map, listPanel, pinCards, filter, findPage: () => this.#page });
    this.pinActions = new PinActions({
      stateId,
      pinCards: this.pinCards,
      labelOf: (type) => this.labelOf(type),
      listKeyOf: (type) => this.areaSearch.keyOf(type),
    });
  }

  connected(view: readonly Node[] = []): void {
    announce(say('accessibility.PAGE_VIEW', say('labels.aroundMe')));
    callPageElement('askCorvane', 'hide');
    overrideBackButton(this.#visit, this.back);
    const frontLayer = Runtime.current.get(FrontLayer);
    this.#visit.onEnd(
      frontLayer.follow(this.#areCardsInFront, () => this.foundRecords.closeCards()),
      frontLayer.follow(this.#isListInFront, this.listPanel.close),
    );
    // A view may also contain text nodes, so the first real element is taken. With an empty view,
    // #page stays undefined, which the methods that read it allow for.
    this.#page = view.find((node) => node instanceof HTMLElement);
    this.#followFoot();
    // Has to be known before the map is first shown, because ShownMap derives the zoom for a
    // radius from this width.
    this.map.screenWidth = document.getElementById('globalBody')?.clientWidth ?? 0;
    this.listPanel.connect(this.#page);
    // A screen that is opened offline doesn't start by itself when the connection returns.
    const isOnline = util.Utility.isOnline();
    if (!isOnline && !this.#snapshotToRestore.peek()) {
      this.renderState.value = 'erroroffline';
      return;
    }
    this.#visit.onEnd(followNetwork(() => this._connectionIndicatorSubscription()));
    // Offline, this point is only reached with a snapshot. The direct call then sees a change from
    // the initial online state and runs #leaveMap, which keeps the snapshot until the connection
    // returns.
    if (isOnline) this.#prepare();
    else this._connectionIndicatorSubscription();
    checkAndDisableCopyPaste();
  }

  disconnected(): void {
    // A position or address that arrives after this is ignored, so it can't start a search for a
    // closed screen.
    this.#destination.invalidate();
    // Must come before the calls below, because the snapshot is read from the area search, the
    // address search, the cards and the list that they shut down.
    this.#localStore.set(this.#visit.stateId, { snapshot: this.#snapshot });
    this.#visit.end();
    this.#preparation.end();
    this.areaSearch.end();
    this.addressSearch.close();
    this.pinCards.end();
    this.listPanel.disconnect();
  }

  /** Keeps the map's controls above the cards. */
  #followFoot(): void {
    const foot = this.#page?.querySelector<HTMLElement>('.around-me-foot');
    if (!foot) return;
    // The observer also reports once when it starts, so the property is set without waiting for a
    // change. offsetHeight includes padding and borders, which the controls have to clear as well.
    const observer = new ResizeObserver(() => this.#page?.style.setProperty('--map-foot', `${foot.offsetHeight}px`));
    observer.observe(foot);
    this.#visit.onEnd(() => observer.disconnect());
  }

  _connectionIndicatorSubscription(): void {
    const isOnline = util.Utility.isOnline();
    // Repeated notices of the same state are ignored. Otherwise, a second online notice would
    // search for the position again and move the map away from where the user is looking.
    if (isOnline === this.#wasOnline) return;
    this.#wasOnline = isOnline;
    if (!isOnline) this.#leaveMap();
    else if (this.#isPrepared) void this._configureAroundMeView();
    else this.#prepare();
  }

  /**
   * Doesn't repeat the preparation if it was complete, so that a retry after a missing position
   * only asks the device again.
   */
  readonly tryAgain = (): void => {
    logAction(Constants.AROUND_ME_RETRY_FETCH_CURRENT_LOCATION);
    if (this.#isPrepared) void this._configureAroundMeView();
    else this.#prepare();
  };

  /** Restores the map that the user left, or shows their position and the records around it. */
  async _configureAroundMeView(): Promise<void> {
    this.isInterrupted.value = false;
    this.showAddressSearch.value = true;
    this.showFilterAction.value = true;
    // After an interruption this is the snapshot that #leaveMap took. If the map had no center or
    // searched area by then, there is none, and the device's position is used.
    const snapshot = this.#snapshotToRestore.peek();
    if (snapshot) this.#restore(snapshot);
    else await this.#goToOwnPosition();
  }

  readonly goToCurrentLocation = async (): Promise<void> => {
    logAction(Constants.AROUND_ME_CURRENT_LOCATION_ACTION);
    // The result has three cases. Undefined means that another destination has replaced this
    // request, which is not a failure, so only false shows the alert.
    const isFound = await this.#goToOwnPosition();
    if (isFound === false) showFailure('errorMessages.CURRENT_LOCATION_FETCH_FAILED');
  };

  /** Returns undefined if the device doesn't provide its position. */
  async _getCurrentLocation(): Promise<MapPoint | undefined> {
    const options = { timeout: Constants.LOCATION_API_TIMEOUT, maximumAge: Constants.LOCATION_API_AGE };
    // A rejection ends here and becomes undefined, so callers need no catch. #prepare depends on
    // that, as it ignores the returned promise.
    try {
      const { coords } = await services.DeviceInfoProvider.getInstance().getCurrentPosition(options);
      return { latitude: coords.latitude, longitude: coords.longitude };
    } catch (error) {
      log.VKCoreLogger.getLogger().warn('aroundMe: Failed to get the position of the device: ', error);
      return undefined;
    }
  }

  _updateCenterAndSearchArea(point: MapPoint): void {
    // The point is now the destination, so pending requests for another one become outdated.
    // Callers have to do their own isLatest check before this call, since it ends their request
    // too.
    this.#destination.invalidate();
    // The map needs its center before the search starts, because _searchThisArea reads it from
    // there.
    this.map.show(point, this.filter.radius);
    this.renderState.value = '';
    this._searchThisArea('landingRadius');
  }

  readonly onMapClick = (): void => {
    logAction(Constants.AROUND_ME_MAP_CLICK);
    this.addressSearch.close();
    this.listPanel.close();
    this.foundRecords.closeCards();
  };

  readonly onPinSelect = ({ detail }: CustomEvent<MapEvents['mapPinSelect']>): void => {
    logAction(Constants.AROUND_ME_PIN_CLICK);
    const { latitude, longitude, markers } = detail;
    // A selected pin can stand for several markers. The set keeps one id for markers that share
    // the same coordinates.
    const pinIds = new Set(
      markers.map(({ coordinates: [markerLatitude, markerLongitude] }) =>
        pinIdOf({ latitude: markerLatitude, longitude: markerLongitude }),
      ),
    );
    this.openCarousel({ latitude, longitude }, undefined, pinIds);
  };

  /**
   * Passing the record makes its own card visible, even if other records share the pin.
   */
  readonly onListRecordClick = (_event: Event, { data: { record } }: { readonly data: NearbyRow }): void =>
    this.openCarousel(record.geoCoords, record);

  /** Shows the cards of a pin. By default, the first card is visible. */
  openCarousel({ latitude, longitude }: MapPoint, record?: LocatedRecord, pinIds?: Iterable<string>): void {
    // While a search is running the call has no effect at all: the list stays open and the map
    // doesn't move.
    if (this.areaSearch.loadingDataForSearchedArea.peek()) return;
    const point = { latitude, longitude };
    this.listPanel.close();
    this.map.center.value = point;
    this.foundRecords.showCards(point, record, pinIds);
  }

  readonly onStripScroll = (): void => {
    const strip = findStrip(this.#page);
    const index = strip ? readStrip(strip) : 0;
    // Scrolling fires many events per swipe, but only a new index switches the card and is logged.
    // With cards 300 pixels apart, an offset of 140 still rounds to card 0, and 160 rounds to card
    // 1.
    if (index === this.pinCards.currentCarouselItemIndex.peek()) return;
    this.pinCards.showCard(index);
    logAction(Constants.AROUND_ME_CARD_SWIPE_ACTION);
  };

  readonly openFilter = (): void => {
    logAction(Constants.AROUND_ME_FILTER);
    announce(say('accessibility.AROUND_ME_FILTER_SECTION'));
    this.foundRecords.closeCards();
    this.addressSearch.close();
    this.filterPanel.open();
    this.showFilterAction.value = false;
    void this.#focus('#around-me-filter-title');
  };

  /**
   * Also runs when the user leaves the filter by the back button or Escape, so closing the panel
   * applies the settings too.
   */
  readonly applyFilter = (): void => {
    logAction(Constants.AROUND_ME_APPLY_FILTER);
    this.filterPanel.showFilter.value = false;
    this.showFilterAction.value = true;
    void this.filter._storeFilterPreferencesToCache();
    // The new search keeps the map's present center, and the zoom is recalculated for the chosen
    // radius. Without a center, the settings are only stored.
    const center = this.map.center.peek();
    if (center) this._updateCenterAndSearchArea(center);
    void this.#focus('#around-me-filter-action');
  };

  readonly onSearchFocus = (): void => {
    // The field can get the focus again while the search is open, which must not be logged as a
    // new start.
    if (this.addressSearch.isSearchActive.peek()) return;
    logAction(Constants.AROUND_ME_SEARCH_FOCUS);
    this.addressSearch.open();
  };

  readonly onSearch = ({ detail }: CustomEvent<{ readonly value?: string | null }>): void => {
    const text = detail.value ?? '';
    // A new field reports its empty text, although the user hasn't typed anything.
    if (text === this.addressSearch.addressSearchValue.peek()) return;
    // Clearing the field isn't logged as a search, but the empty text is still passed on below, so
    // that the entries for the old text don't remain.
    if (text !== '') logAction(Constants.AROUND_ME_SEARCH_SEARCH);
    this.addressSearch.open();
    void this.addressSearch.search(text);
  };

  readonly onSearchKey = async (event: KeyboardEvent): Promise<void> => {
    // While an input method is composing text, Enter confirms the characters and must not choose
    // an address.
    if (event.key !== 'Enter' || event.isComposing) return;
    const { target } = event;
    const data = await this.addressSearch.findFirst();
    // The user may have left the screen while the first match was being looked up.
    if (!data || this.#visit.isOver) return;
    // Otherwise, a phone's keyboard would cover the map.
    if (target instanceof HTMLElement) target.blur();
    await this.onPlaceSelection(event, { data });
  };

  readonly onPlaceSelection = async (event: Event, { data }: { readonly data: AddressEntry }): Promise<void> => {
    event.stopPropagation();
    logAction(Constants.AROUND_ME_SEARCH_OPTION_SELECTION);
    this.listPanel.close();
    // Started before the first wait, so that a slower answer for an earlier choice, or for the
    // device's position, is dropped.
    const isLatest = this.#destination.start();
    if (!isCurrentLocation(data)) this.addressSearch._updateRecentSearches(data);
    try {
      // The device's position needs no lookup. If it is unknown, or the address has no point, the
      // code continues after the try block without moving the map.
      const point = isCurrentLocation(data) ? this.currentLocationCoordinates : await this.addressSearch.find(data);
      if (!isLatest()) return;
      if (point) {
        this.addressSearch.choose(isCurrentLocation(data) ? '' : data.fullAddress);
        this._updateCenterAndSearchArea(point);
        return;
      }
    } catch (error) {
      log.VKCoreLogger.getLogger().error('aroundMe:onPlaceSelection', error);
      // A failed lookup is still logged when the user has already chosen something else, but an
      // alert about it would only confuse them.
      if (!isLatest()) return;
      showFailure('errorMessages.AROUND_ME_SEARCH_FAILED');
    }
    // Choosing a place has canceled the wait for the device's position.
    if (this.renderState.peek() === 'loading') this.renderState.value = this.map.center.peek() ? '' : 'locationdenied';
  };

  /**
   * Closes one layer at a time: the filter first, then the address search, and only then the
   * screen itself. Leaving the address search repeats the search around the current center.
   */
  readonly back = (): void => {
    if (this.filterPanel.showFilter.peek()) {
      logAction(Constants.AROUND_ME_FILTER_BACK);
      this.applyFilter();
    } else if (this.addressSearch.isSearchActive.peek()) {
      this.addressSearch.close();
      this._searchThisArea('landingRadius');
    } else {
      handleNavigation(NAVIGATION_ACTION_BACK, 'AroundMe', undefined, AROUND_ME_BACK);
    }
  };

  /**
   * Meant for a time when the filter is open. With the filter closed, back would close the address
   * search or leave the screen.
   */
  readonly closeFilterByKey = (event: KeyboardEvent): void => {
    if (event.key === 'Escape') this.back();
  };

  readonly searchView = (): void => {
    // The visible area no longer belongs to the chosen address, so that choice is reset before the
    // search.
    this.addressSearch.choose('');
    this._searchThisArea('view');
  };
  /**
   * Without a complete preparation, some saved searches may be missing, so they have to be loaded
   * before another search.
   */
  readonly searchAgain = () => (this.#isPrepared ? this._searchThisArea('landingRadius') : this.#prepare());

  /** Searches within the filter's radius, or in the whole visible area. */
  _searchThisArea(kind: 'landingRadius' | 'view'): void {
    const center = this.map.center.peek();
    // Both radii are in miles. The visible area gives 0 if there is no map yet.
    const radius = kind === 'landingRadius' ? toMiles(this.filter.radius) : this.map._getRadiusForViewPort();
    this.map.showSearchThisAreaOption.value = false;
    // Old pins are removed first, because the answers of the new search are added one after
    // another through addPins.
    this.foundRecords.clear();
    // Without a center or a positive radius no search starts, although the old results are already
    // gone.
    if (center && radius > 0) this.areaSearch.start({ center, radius }, this.filter.searchedTypes);
  }

  #prepare(): void {
    // Ending the former preparation makes its run stop at the next isOver check, so two runs never
    // fill the filter and the layouts at the same time.
    this.#preparation.end();
    this.#preparation = new ScreenVisit(this.#visit.stateId);
    this.renderState.value = 'loading';
    // After a failure, the app avoids the search service for some minutes. The map can't work without it, so try again
    // now.
    util.Utility.setElasticServerAvailable();
    // The old map is visible while the data loads. The snapshot itself is kept, because #restore
    // still needs its records, list and cards.
    const snapshot = this.#snapshotToRestore.peek();
    if (snapshot) this.map.restore(snapshot.map);
    // Phones need a while to find their position. Asking early lets the later request use the cached result.
    void this._getCurrentLocation();
    this._initializeEntitiesAndFilter(this.#preparation).catch((error: unknown) => {
      log.VKCoreLogger.getLogger().error('aroundMe: Failed to prepare the map: ', error);
      // Offline, the page for a lost connection must remain, so a failure is only logged.
      if (!this.#visit.isOver && util.Utility.isOnline()) this.renderState.value = 'error';
    });
  }

  /**
   * The isOver check is repeated after the waits because #prepare may have started a newer run, or
   * the screen may have closed. Without it, an old run could replace the newer one's state.
   */
  async _initializeEntitiesAndFilter(preparation: ScreenVisit): Promise<void> {
    const availableTypes = await findAvailableResources();
    if (preparation.isOver) return;
    if (availableTypes.length === 0) {
      this.renderState.value = 'featureobjectsdisabled';
      return;
    }
    this.filter.setAvailableTypes(availableTypes);
    await Promise.all([
      this.filter._fetchFilterPreferencesFromCache(),
      this.addressSearch._fetchRecentSearchesFromCache(),
    ]);
    if (preparation.isOver) return;
    // On a slow connection each answer takes seconds, so these requests run in parallel.
    const savedSearchesLoaded = new Promise<boolean>((resolve) => {
      // The promise's function runs at once, so these requests are already on their way when the
      // layouts are requested below. The list of types isn't empty here, so the end can be
      // reported.
      fetchSavedSearchLists(preparation, availableTypes, {
        onSearches: (type, searches) => this.filter._populateSavedSearches(type, searches),
        onEnd: resolve,
      });
    });
    // The enabled types are read only now, after the stored preferences have been fetched, while
    // layouts are loaded for all available types.
    const [hasGeolocation, layouts] = await Promise.all([
      haveGeolocation(this.filter.enabledResources.peek()),
      loadNearbyLayouts(availableTypes.map(([type]) => type)),
    ]);
    if (preparation.isOver) return;
    if (!hasGeolocation) {
      log.VKCoreLogger.getLogger().error('geoLocationResources not available for all enabledResources');
      this.renderState.value = 'missinggeolocation';
      return;
    }
    this.pinCards.useLayouts(layouts.carouselLayoutTemplate);
    this.listPanel.list.useLayouts(preparation, layouts.listLayoutTemplate);
    // Awaited last, since the layouts can be put to use without the saved searches.
    const hasFailed = await savedSearchesLoaded;
    if (preparation.isOver) return;
    this.#isPrepared = !hasFailed;
    // If the connection is gone at this moment, nothing is shown yet. Its return then continues
    // from #isPrepared.
    if (util.Utility.isOnline()) void this._configureAroundMeView();
  }

  /**
   * Returns whether the device knows its position. Undefined if the user has chosen another destination in the
   * meantime.
   */
  async #goToOwnPosition(): Promise<boolean | undefined> {
    const isLatest = this.#destination.start();
    this.renderState.value = 'loading';
    const position = await this._getCurrentLocation();
    // Has to come before the assignments below, or a late position would replace the destination
    // that the user has chosen since.
    if (!isLatest()) return undefined;
    // A failed attempt also clears the earlier position, so the address search is told that none
    // is known.
    this.currentLocationCoordinates = position;
    this.map.currentLocation.value = position ?? null;
    this.addressSearch.choose('');
    if (position) this._updateCenterAndSearchArea(position);
    else this.renderState.value = 'locationdenied';
    return position !== undefined;
  }

  get #snapshot(): NearbySnapshot | undefined {
    const { map, areaSearch, listPanel, pinCards } = this;
    const [mapSnapshot, { area }] = [map.snapshot, areaSearch];
    // A snapshot that hasn't been restored yet takes precedence. This keeps it when the user
    // leaves the screen while offline, after #leaveMap has removed the center. Without a map or a
    // searched area there is nothing to keep.
    if (this.#snapshotToRestore.peek() || !mapSnapshot || !area) return this.#snapshotToRestore.peek();
    // After a failed search the records are left out, which makes #restore search the same area
    // again instead of showing partial results.
    return {
      map: mapSnapshot,
      area,
      foundRecords: areaSearch.hasFailed.peek() ? undefined : this.foundRecords.all.peek(),
      visibleRecord: pinCards.current.peek(),
      pinIds: pinCards.pinIds,
      list: listPanel.snapshot,
      searchedAddress: this.addressSearch.chosen,
    };
  }

  #restore({ map, area, foundRecords, visibleRecord, pinIds, list, searchedAddress }: NearbySnapshot): void {
    this.#destination.invalidate();
    this.addressSearch.choose(searchedAddress);
    // From here on, #snapshot describes the live map again, and #isRestoring turns false.
    this.#snapshotToRestore.value = undefined;
    this.currentLocationCoordinates = map.currentLocation ?? undefined;
    this.map.restore(map);
    this.renderState.value = '';
    // Without stored records, neither the list nor the cards can be rebuilt, so a full search of
    // the stored area replaces them.
    if (!foundRecords) {
      this.areaSearch.start(area, this.filter.searchedTypes);
      return;
    }
    this.foundRecords.addPins(foundRecords);
    this.foundRecords.show(foundRecords);
    this.listPanel.restore(list);
    if (visibleRecord) this.foundRecords.showCards(visibleRecord.geoCoords, visibleRecord, pinIds);
    // The stored records are visible at once but may be outdated, so they are fetched again for
    // the same area.
    this.areaSearch.refresh(area, this.filter.searchedTypes);
  }

  /** Focuses an element as soon as it is in the page. */
  async #focus(selector: string): Promise<void> {
    // The page is needed to wait until rendering has finished. If the element isn't there
    // afterwards, nothing gets the focus.
    if (!this.#page) return;
    await Context.getContext(this.#page).getBusyContext().whenReady();
    this.#page.querySelector<HTMLElement>(selector)?.focus({ preventScroll: true });
  }

  #leaveMap(): void {
    this.#destination.invalidate();
    // Must be read before the steps below clear the area, the records and the center. If an older
    // snapshot is still waiting, it is kept.
    this.#snapshotToRestore.value = this.#snapshot;
    // An unfinished run is stopped because the returning connection starts a new one. A finished
    // one stays alive, since its subscriptions serve the filter and the list after the
    // interruption.
    if (!this.#isPrepared) this.#preparation.end();
    this.areaSearch.end();
    this.foundRecords.clear();
    this.addressSearch.close();
    this.filterPanel.showFilter.value = false;
    this.showAddressSearch.value = false;
    this.showFilterAction.value = false;
    // Removes the map, because ShownMap has none without a center. The stored snapshot brings both
    // values back later.
    this.map.center.value = null;
    this.map.currentLocation.value = null;
    this.isInterrupted.value = true;
    this.renderState.value = 'erroroffline';
  }
}
