/*
 * Runs the pin cards, the list and the filter of the nearby screen inside the offline app, with
 * sample records and the layouts that the app loads. Each test builds its own objects and reads
 * their observables after each step, so the steps within a test depend on their order. User
 * rights, user settings and the screen visit are set again before each test, and the visit ends
 * after it.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { services } from 'vkcore';
import { useOfflineApp } from '../../common/offlineApp.testing.ts';
import { sampleRecord } from '../../common/sampleRecord.testing.ts';
import { ScreenVisit } from '../../records/screenVisit.ts';
import { getEntityDetails } from '../../userAccess/entityDetails.ts';
import { Constants } from '../../vocabulary/index.ts';
import { loadNearbyLayouts } from './layouts.ts';
import type { LocatedRecord, NearbyType } from './locatedRecords.ts';
import { NearbyFilter } from './nearbyFilter.ts';
import { NearbyList } from './nearbyList.ts';
import { PinCards } from './pinCards.ts';

useOfflineApp();
/**
 * Replaced before each test, so read it only inside a test body.
 */
let visit: ScreenVisit;

// The rights come from the app definition. If it has none, the user gets an empty list of
// privileges.
beforeEach(async () => {
  const { privileges } = (await services.MetadataProviderFactory.getInstance()).getAppDefinition().connections ?? {};
  services.AccessControlProvider.getInstance().setUserAccess({ privileges: privileges ?? [] });
  services.UserSettingsProvider.getInstance().setUserSettings({ UserName: 'kim' });
  visit = new ScreenVisit('aroundMe-1');
});

afterEach(() => visit.end());

/**
 * Gives all records the same point and distance, so that neither can decide their order.
 */
async function locate(objectName: NearbyType, values: object): Promise<LocatedRecord> {
  const row = await sampleRecord(objectName, { ...values });
  return { objectName, row, geoCoords: { latitude: 52, longitude: -8 }, geoDistance: 1 };
}

it('sorts the cards of a pin by type, starts at the chosen record, and offers no delete action', async () => {
  // Passed with the account first and the deal last, so the expected order can only come from
  // sorting by type.
  const [account, contact, deal] = await Promise.all([
    locate('accounts', { PartyId: 1, OrganizationName: 'Creamery' }),
    locate('contacts', { PartyId: 2, ContactName: 'Aoife' }),
    locate('opportunities', { OptyId: 3, Name: 'Freezer' }),
  ]);
  const cards = new PinCards(visit.stateId);
  cards.useLayouts((await loadNearbyLayouts(Constants.AROUND_ME_RESOURCES)).carouselLayoutTemplate);
  cards._renderCarousel([account, contact, deal], contact);
  const types = cards.carouselDataObs.value.map(({ record }) => record.objectName);
  expect(types).toEqual(['opportunities', 'contacts', 'accounts']);
  expect(cards.currentCarouselItemIndex.value).toBe(1);
  // Joins the actions of all three cards. The expected actions may thus come from different cards,
  // but a single card with a delete action fails the test.
  const actionNames = cards.carouselDataObs.value
    .flatMap(({ item }) => item.contextualActions.value)
    .map(({ name }) => name);
  expect(actionNames).toEqual(expect.arrayContaining(['getDirections', 'edit']));
  // The array holds one name on purpose. With several names, this negated check would pass as soon
  // as one of them was missing.
  expect(actionNames).not.toEqual(expect.arrayContaining(['delete']));
  cards.end();
});

it('creates rows as the user scrolls, and finds names without their accents and case', async () => {
  const list = new NearbyList();
  list.useLayouts(visit, (await loadNearbyLayouts(['accounts'])).listLayoutTemplate);
  // The ids run from 0 to 59, and each name has an accent and a final period, such as "Dáiry 59.".
  const records = await Promise.all(
    Array.from({ length: 60 }, (_, PartyId) => locate('accounts', { PartyId, OrganizationName: `Dáiry ${PartyId}.` })),
  );
  const count = () => list.visibleListDataObs.value.length;
  list.open(records);
  expect(count()).toBe(20);
  // 750 is the last scroll position that adds no rows. One pixel more adds 10, and reaching the
  // end of the half-open list adds 8, hence 20, 30 and 38.
  list.scrolledTo(750, 'maximised');
  expect(count()).toBe(20);
  list.scrolledTo(751, 'maximised');
  expect(count()).toBe(30);
  list.reachedEnd('half');
  expect(count()).toBe(38);
  // Record 59 is beyond the 38 rows created so far, so the search has to look through all records
  // and not just the visible rows.
  list.search('DAIRY 59');
  expect(list.visibleListDataObs.value.map(({ record }) => record.row.get('PartyId'))).toEqual([59]);
  // An empty search starts again with the first 20 rows, not with the 38 from before.
  list.search('');
  expect(count()).toBe(20);
});

describe('the filter', () => {
  // The default is second, so that choosing it differs from taking the first search.
  const searches = [
    { id: 'all', name: 'All', default: false },
    { id: 'mine', name: 'Mine', default: true },
  ];

  // Leaves the saved searches empty, so that a test can add them before or after the stored choice
  // is read.
  async function createFilter(): Promise<NearbyFilter> {
    const filter = new NearbyFilter();
    const types = ['leads', 'accounts'] as const;
    filter.setAvailableTypes(
      await Promise.all(types.map(async (type) => [type, await getEntityDetails(type)] as const)),
    );
    return filter;
  }

  it("restores the user's last choice, and resets it to the defaults", async () => {
    const filter = await createFilter();
    for (const type of ['leads', 'accounts'] as const) filter._populateSavedSearches(type, searches);
    expect(filter.searchedTypes).toEqual([
      { objectName: 'leads', queryId: 'mine' },
      { objectName: 'accounts', queryId: 'mine' },
    ]);
    const [leads, accounts] = filter.filterResourceOptions.value;
    if (!leads || !accounts) throw new Error('The filter offers nothing');
    filter.tick(leads, false);
    accounts.selectedSavedSearchId.value = 'all';
    filter.landingRadiusMetric.value = 'km';
    // Must finish before the second filter below reads the preferences.
    await filter._storeFilterPreferencesToCache();
    const stored = await services.UserPreferencesProvider.getInstance().getPreference('resource_savedSearchList_map');
    expect(JSON.parse(String(stored))).toMatchObject({ accounts: { data: [{ value: 'all' }, { value: 'mine' }] } });

    const next = await createFilter();
    await next._fetchFilterPreferencesFromCache();
    // The stored choice already applies before the saved searches arrive. Their arrival must then
    // neither tick leads again nor replace "all" with the default "mine".
    expect([next.searchedTypes, next.radius]).toEqual([
      [{ objectName: 'accounts', queryId: 'all' }],
      { value: 25, metric: 'km' },
    ]);
    for (const type of ['leads', 'accounts'] as const) next._populateSavedSearches(type, searches);
    expect(next.searchedTypes).toEqual([{ objectName: 'accounts', queryId: 'all' }]);
    next.reset();
    expect([next.searchedTypes.length, next.radius]).toEqual([2, { value: 25, metric: 'mi' }]);
  });

  // A reset ticks the available types again, but leads has nothing to search with and must stay
  // out.
  it('leaves out a type without saved searches', async () => {
    const filter = await createFilter();
    filter._populateSavedSearches('leads', []);
    filter._populateSavedSearches('accounts', searches);
    filter.reset();
    expect(filter.enabledResources.value).toEqual(['accounts']);
  });
});
