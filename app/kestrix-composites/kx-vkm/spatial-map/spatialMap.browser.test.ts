/*
 * Runs the map element in a browser and checks it through its pins, accessible names, bounds and
 * events. A typical test shows a map of fixed size around London, adds markers and polls until the
 * first pins appear, because the renderer is loaded asynchronously. Once the map is ready, several
 * changes are checked without polling, so they have to take effect synchronously. Browser
 * functions are replaced before the map is shown, since it uses them while loading, and are
 * restored after each test.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { log } from 'vkcore';
import { collectEvents, press, useElementPage } from '../packPage.testing.ts';
import type { MapMarker, SpatialMapElement } from './index.ts';
import { findTownFiles } from './utils/townCells.ts';
import './index.ts';

const { show } = useElementPage();

const london = { latitude: 51.5, longitude: -0.12 };
const cork = { latitude: 51.9, longitude: -8.47 };

/**
 * Uses the index of each place as its key, starting at 0 in every call. A second call with the
 * same `objectName` therefore replaces earlier markers, while "Account" 0 and "Contact" 0 are
 * different records.
 */
function addMarkers(map: SpatialMapElement, objectName: string, ...places: readonly MapMarker['coordinates'][]): void {
  const type = { objectName, objectLabel: objectName, primaryKeyName: 'Id', iconName: '' };
  const markers = places.map((coordinates, primaryKeyValue) => ({ ...type, primaryKeyValue, coordinates }));
  map.addDataset({ name: 'nearby-object-markers', markers });
}

async function showMap(properties: Partial<SpatialMapElement> = {}) {
  // The given properties come last, so a test can replace even the center, for example with null.
  const map = await show('kx-vkm-spatial-map', { center: london, zoomLevel: 11, ...properties });
  // The expected pixel positions and the room for pins and names depend on this size.
  map.style.cssText = 'width: 360px; height: 400px; --target: 44px';
  return { map, events: collectEvents(map, 'mapZoom', 'mapPan', 'mapClick', 'mapPinSelect') };
}

const region = page.getByRole('region', { name: 'Map' });
const locationMark = page.getByRole('img', { name: 'You are here' });
/**
 * Hidden pins can still be in the DOM, so they have to be left out when counting.
 */
const pinsOf = (map: Element) => [...map.querySelectorAll<HTMLElement>('.spatial-map-pin:not([hidden])')];

function expectCenter(map: SpatialMapElement, { latitude, longitude }: typeof london): void {
  // Missing bounds count as 0, which fails the comparison below with readable numbers instead of
  // throwing. `closeTo` accepts a difference of less than 0.005 degrees.
  const { north = 0, south = 0, west = 0, east = 0 } = map.getBounds() ?? {};
  expect([(north + south) / 2, (west + east) / 2]).toEqual([expect.closeTo(latitude), expect.closeTo(longitude)]);
}

afterEach(() => {
  vi.restoreAllMocks();
});

describe.each(['with WebGL if available', 'without WebGL'])('drawn %s', (mode) => {
  beforeEach(() => {
    // Has to happen before a test shows its map, because the renderer is loaded when the map
    // starts. Without a drawing context, the map falls back to plain outlines.
    if (mode === 'without WebGL') vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
  });

  it("moves to the center that the screen sets, and only emits events for the user's actions", async () => {
    const { map, events } = await showMap({ currentLocation: cork });
    await expect.element(locationMark).toBeInTheDocument();
    // The user's location takes precedence over the `center` that was set along with it. Clearing
    // the location below removes the mark but leaves the map where it is.
    expectCenter(map, cork);
    map.currentLocation = null;
    expect(locationMark.query()).toBeNull();
    expectCenter(map, cork);
    // The `center` property still holds `london` although the map shows Cork, so a copy is passed
    // to make it a new value.
    Object.assign(map, { center: { ...london }, zoomLevel: 9 });
    expectCenter(map, london);

    await region.click({ position: { x: 200, y: 20 } });
    await press('Zoom out');
    region.element().focus();
    await userEvent.keyboard('{ArrowRight}');
    // The list has no entries for the location, center and zoom set above. At zoom 8, the world is
    // 512 * 256 = 131072 pixels wide, so 100 pixels are about 0.275 degrees, and -0.12 becomes
    // 0.155.
    await expect
      .poll(() => events)
      .toEqual([
        ['mapClick', null],
        ['mapZoom', { zoom: 8, center: { lat: expect.closeTo(51.5), lng: expect.closeTo(-0.12) } }],
        // The arrow key has moved the map by 100 pixels.
        ['mapPan', { zoom: expect.closeTo(8), center: { lat: expect.closeTo(51.5), lng: expect.closeTo(0.155) } }],
      ]);
  });

  it('does not treat the end of a drag as a tap', async () => {
    const { events } = await showMap();
    // Pressing and releasing on the same element also makes the browser fire a click, which must
    // not become a `mapClick` here.
    await region.dropTo(region, { sourcePosition: { x: 100, y: 100 }, targetPosition: { x: 200, y: 100 } });
    await expect.poll(() => events.map(([name]) => name)).toEqual(['mapPan']);
  });

  it('removes its drawing when it leaves the page, and shows its pins again when it returns', async () => {
    const { map } = await showMap();
    addMarkers(map, 'Account', [51.5, -0.12]);
    await expect.element(region).toBeInTheDocument();
    // Read before the removal, after which the map has no parent.
    const { parentElement } = map;
    map.remove();
    await expect.poll(() => map.querySelector('canvas, svg')).toBeNull();
    parentElement?.append(map);
    // The markers aren't added again, so they must have outlived the renderer that was destroyed.
    await expect.poll(() => pinsOf(map)).toHaveLength(1);
  });
});

it('shows one pin for all records in the same place, including those added before the map was ready', async () => {
  const { map, events } = await showMap();
  addMarkers(map, 'Account', [51.5, -0.12], [51.52, -0.1], [cork.latitude, cork.longitude]);
  addMarkers(map, 'Contact', [51.5, -0.12]);
  const drawn = () => pinsOf(map).map(({ ariaLabel, style }) => `${ariaLabel} ${style.translate}`);
  // At zoom 11, a degree of longitude is 1048576 / 360 = 2913 pixels, so 0.02 degrees are 58.3
  // pixels. The same step in latitude is longer on this projection. Cork is far outside the map,
  // so its pin isn't shown.
  await expect.poll(drawn).toEqual(['2 records 0px', 'Account 58.3px -93.6px']);

  await press('2 records');
  const markers = [{ objectName: 'Account' }, { objectName: 'Contact' }];
  expect(events).toMatchObject([['mapPinSelect', { pinId: '51.5,-0.12', ...london, markers }]]);
  map.selectPin('51.5,-0.12');
  expect(pinsOf(map).map(({ ariaPressed }) => ariaPressed)).toEqual(['true', 'false']);

  // "Contact" also has a record with key 0, in the same place. It stays, because keys only count
  // together with their object name.
  map.removeMarkersByKey([0, 1], 'Account');
  expect(drawn()).toEqual(['Contact 0px']);
  // A focused pin that disappears has to hand its focus to the map, or keyboard users would lose
  // their place. Removing the markers comes last, since it leaves no pin for another round.
  for (const hidePin of [() => (map.center = cork), () => map.removeMarkers()]) {
    map.center = london;
    pinsOf(map)[0]?.focus();
    hidePin();
    await expect.element(region).toHaveFocus();
  }
  expect(drawn()).toEqual([]);
});

it('merges pins that would cover each other, until the user zooms in', async () => {
  const { map, events } = await showMap();
  // The places are about 23 pixels apart at zoom 11, less than the height of a pin. At zoom 13
  // it's four times as much, about 94 pixels.
  addMarkers(map, 'Account', [51.5, -0.12], [51.505, -0.12]);
  const labels = () => pinsOf(map).map(({ ariaLabel }) => ariaLabel);
  await expect.poll(labels).toEqual(['2 records']);
  // Selects by the position of the second marker, which has no pin of its own at this zoom. The
  // shared pin is highlighted instead.
  map.selectPin('51.505,-0.12');
  expect(pinsOf(map)[0]?.ariaPressed).toBe('true');
  await press('2 records');
  expect(events).toMatchObject([['mapPinSelect', { markers: [{ primaryKeyValue: 0 }, { primaryKeyValue: 1 }] }]]);
  map.zoomLevel = 13;
  expect(labels()).toEqual(['Account', 'Account']);
});

it('moves a pin that is behind a control beside it, and merges it with the pin there', async () => {
  const { map } = await showMap();
  addMarkers(map, 'Account', [51.5, -0.12], [51.515, -0.12], [51.53, -0.12]);
  const labels = () => pinsOf(map).map(({ ariaLabel }) => ariaLabel);
  await expect.poll(labels).toEqual(['Account', 'Account', 'Account']);
  const control = document.createElement('div');
  // Covers the map from its top to 50 pixels above the middle. The tips of the pins are at about
  // 0, -70 and -140 pixels, so the last two are behind it.
  control.style.cssText = 'position: absolute; z-index: 1; inset: 0 0 calc(50% + 50px)';
  map.append(control);
  map.avoidControls([control]);
  await expect.poll(labels).toEqual(['2 records', 'Account']);

  // Changing the style doesn't notify the map. The new edge counts from the next call that places
  // pins, here `addMarkers`, as controls are measured each time.
  control.style.insetBlockEnd = 'calc(50% + 10px)';
  map.removeMarkers();
  addMarkers(map, 'Account', [51.5, -0.12]);
  await expect.poll(labels).toEqual(['Account']);
  const tipOfPin = () => Number(pinsOf(map)[0]?.getBoundingClientRect().bottom);
  // The control now ends 10 pixels above the middle. A pin is 42 pixels high including its margin,
  // so its tip has to move down by at least 32 pixels, and the next step of 12 is 36.
  await expect.poll(tipOfPin).toBeGreaterThan(control.getBoundingClientRect().bottom + 40);
  addMarkers(map, 'Account', [51.5, -0.12], [51.515, -0.12], [51.53, -0.12]);
  control.remove();
  map.avoidControls([]);
  await expect.poll(labels).toEqual(['Account', 'Account', 'Account']);
});

it('shows the names of the largest towns that have room for a name', async () => {
  // Hamlet is only about 5 pixels from Town, so the larger population decides which name is shown.
  // Distant is about 140 pixels away and has room.
  const towns = [
    ['Hamlet', 51.501, -0.12, 1000],
    ['Town', 51.5, -0.12, 5000],
    ['Distant', 51.53, -0.12, 2000],
  ];
  // Other requests, such as the one for the outlines, still have to get through.
  const load = window.fetch;
  vi.spyOn(window, 'fetch').mockImplementation((url, options) =>
    url === '/towns/5_-1.json' ? Promise.resolve(Response.json(towns)) : load(url, options),
  );
  const { map } = await showMap();
  const names = () =>
    [...map.querySelectorAll('.spatial-map-town:not([hidden])')].map(({ textContent }) => textContent);
  await expect.poll(names).toEqual(['Town', 'Distant']);
});

it('loads the towns of the whole area that a wide map shows, across the date line', () => {
  // Files are named by latitude and longitude divided by 10 and rounded down, so -12 to 12 degrees
  // gives columns -2 to 1.
  expect(findTownFiles({ north: 53, south: 49, west: -12, east: 12 })).toEqual([
    ...['4_-2.json', '4_-1.json', '4_0.json', '4_1.json'],
    ...['5_-2.json', '5_-1.json', '5_0.json', '5_1.json'],
  ]);
  // 185 degrees is the same as -175, hence column -18 rather than 18.
  expect(findTownFiles({ north: -18, south: -19, west: 175, east: 185 })).toEqual(['-2_17.json', '-2_-18.json']);
});

it('shows its pins even if the outlines of the countries can’t be loaded', async () => {
  vi.spyOn(log.VKCoreLogger.getLogger(), 'error').mockImplementation(() => {});
  vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  const { map } = await showMap();
  addMarkers(map, 'Account', [51.5, -0.12]);
  await expect.poll(() => pinsOf(map)).toHaveLength(1);
});

it('logs why there is no map, and still accepts calls', async () => {
  const error = vi.spyOn(log.VKCoreLogger.getLogger(), 'error').mockImplementation(() => {});
  const { map } = await showMap({ center: null });
  map.center = london;
  addMarkers(map, 'Account', [51.5, -0.12]);
  // Compares the whole list, so the calls after the failure must not log anything further.
  expect(error.mock.calls).toEqual([
    ['{"name":"Error","message":"The map has no center"}', 'CorvaneMapsBasicViewModel: connected'],
  ]);
});
