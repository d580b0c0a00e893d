/*
 * Runs the map in a real page, both as an element with templates and as a plain widget, and checks
 * what is drawn, selected and requested. Requests for base maps are answered by a mocked `fetch`,
 * which looks files up by name. Loaded maps stay in the shared manager for as long as the page
 * lives, so the tests that load files each use base maps of their own; with a map from an earlier
 * test, the expected requests wouldn't happen.
 */
import { ArrayDataProvider } from 'kxs/kxarraydataprovider';
import { createWidget } from 'kxs/kxcomponentcore';
import { Config } from 'kxs/kxconfig';
import { KxThematicMap, type MapProvider } from 'kxs/kxthematicmap';
import { PlxBaseMapManager } from 'kxs/kxthematicmap-toolkit';
import { expect, it, vi } from 'vitest';
import { Logger } from '../../kernel/logger.ts';
import { useTestPage } from '../../testing/page.testing.ts';

const page = useTestPage();

/**
 * A triangle in which `y` is at most `x`, so the markers at (5, 2) in the tests below lie on the
 * area.
 */
const corners = [
  [0, 0],
  [10, 0],
  [10, 10],
];
const mapProvider: MapProvider = {
  geo: {
    type: 'FeatureCollection',
    features: [{ type: 'Feature', id: 'A', geometry: { type: 'Polygon', coordinates: [corners] } }],
  },
};

// Covers the whole path of an element's data: rows pass through the templates, become items, are
// drawn, and a click on one of them changes the bound selection.
it('draws rows with templates, and writes the selection back', async () => {
  const data = {
    mapProvider,
    areas: new ArrayDataProvider([{ code: 'A' }], { keyAttributes: 'code' }),
    places: new ArrayDataProvider([{ id: 1, east: 5, north: 2 }], { keyAttributes: 'id' }),
    selection: [1],
  };
  await page.bind(
    `<kx-thematic-map map-provider="[[$data.mapProvider]]" area-data="[[$data.areas]]" marker-data="[[$data.places]]"
        selection-mode="multiple" selection="{{$data.selection}}">
      <template slot="areaTemplate" data-kx-as="area">
        <kx-thematic-map-area location="[[area.data.code]]" color="#112233"></kx-thematic-map-area>
      </template>
      <template slot="markerTemplate" data-kx-as="place">
        <kx-thematic-map-marker x="[[place.data.east]]" y="[[place.data.north]]"></kx-thematic-map-marker>
      </template>
      <template slot="markerContentTemplate" data-kx-as="item">
        <svg width="20" height="20"><rect width="20" height="20"></rect>
          <text><kx-bind-text value="[[item.itemData.id + 'th']]"></kx-bind-text></text></svg>
      </template>
    </kx-thematic-map>`,
    data,
  );
  const map = page.find('kx-thematic-map');
  // The content comes from the row, here id 1 followed by "th". It's polled because templates
  // needn't be finished once the element is bound.
  await expect.poll(() => map.querySelector('svg svg text')?.textContent?.trim()).toBe('1th');
  const area = map.querySelector('path[fill="#112233"]');
  // With the control key, the click adds to the selection instead of replacing it. The area is
  // reported first although the marker was selected earlier, because ids of areas precede those of
  // items with coordinates.
  area?.dispatchEvent(new MouseEvent('click', { bubbles: true, ctrlKey: true }));
  expect(map.selection).toEqual(['A', 1]);
  expect(area && map.getSubIdByNode(area)).toEqual({ subId: 'kx-thematicmap-area', index: 0 });
  const selectedStroke = area?.getAttribute('stroke');
  // Setting the selection from outside must change the node that is already drawn. If the map were
  // redrawn instead, this detached node would keep its old border.
  map.selection = [1];
  expect(area?.getAttribute('stroke')).not.toBe(selectedStroke);
});

it('selects at most one area or marker in single selection mode', async () => {
  const map = await page.show('<kx-thematic-map>', {
    mapProvider,
    areas: [{ id: 'A', location: 'A', color: '#112233' }],
    markers: [{ id: 1, x: 5, y: 2, color: '#445566', shortDesc: 'Depot' }],
    selectionMode: 'single',
    selection: [1, 'A'],
  });
  const click = (shape: string) =>
    map.querySelector(shape)?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  const getBorder = () => map.querySelector('path[fill="#112233"]')?.getAttribute('stroke');
  // Of the two ids given, only the first counts in single mode. Marker 1 is therefore selected,
  // and the area still has its plain border.
  const plain = getBorder();
  click('path[fill="#112233"]');
  expect([map.selection, getBorder() === plain]).toEqual([['A'], false]);
  // Area and marker belong to different data sets, so selecting the marker has to clear the area's
  // border in the other set as well.
  click('[fill="#445566"]');
  expect([map.selection, getBorder() === plain]).toEqual([[1], true]);
});

// Each row has a description, the application's renderer and the text expected in the tooltip. "A"
// is the default text for this area.
it.each([
  ['the text of the application', () => ({ insert: 'Mine' }), 'Mine'],
  ['the default text if the application returns nothing', () => undefined, 'A'],
  [
    'the default text if the application fails',
    () => {
      throw new Error('no words');
    },
    'A',
  ],
  ['nothing if the application prevents it', () => ({ preventDefault: true }), undefined],
])('shows in the tooltip of an area: %s', async (_, renderer, expected) => {
  // Keeps the warning about the failing renderer out of the test output.
  vi.spyOn(Logger, 'warn').mockImplementation(() => {});
  const areas = [{ id: 'A', location: 'A', color: '#112233' }];
  const rendererMock = vi.fn(renderer);
  const map = await page.show('<kx-thematic-map>', { mapProvider, areas, tooltip: { renderer: rendererMock } });
  map.querySelector('path[fill="#112233"]')?.dispatchEvent(new MouseEvent('mousemove', { bubbles: true }));
  expect(rendererMock).toHaveBeenCalledOnce();
  const tips = [...document.querySelectorAll<HTMLElement>('[id^=_plxTooltip]')];
  // A tooltip that isn't visible and one without text both count as undefined, as the last row
  // expects.
  expect(tips.find((tip) => tip.style.visibility === 'visible')?.textContent || undefined).toBe(expected);
  vi.restoreAllMocks();
});

it('shows an error if a base map fails to load, then draws the next one, and redraws only changed data', async () => {
  const files: Record<string, string> = {
    'kxthematicmap-australia-countries.js':
      'x.push(["australia","countries",{"AUS":["AUS","Australia"]},{"AUS":"M0 0L100 0L100 100Z"},{},{"AUS":[[40,0,20,20]]},1,[0,0,100,100]]);',
  };
  // Only the last segment of the URL is compared. Files that aren't listed answer 404, which is an
  // error for the areas of a map, since there is no fallback for them.
  const fetchMock = vi.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    const file = files[String(url).split('/').at(-1) ?? ''];
    return new Response(file ?? '', { status: file ? 200 : 404 });
  });
  const error = vi.spyOn(Logger, 'error').mockImplementation(() => {});
  const element = document.createElement('div');
  element.style.height = '200px';
  page.host.append(element);
  const widget = createWidget(KxThematicMap, element, { basemap: 'asia', areaLayers: [{ layer: 'countries' }] });
  try {
    await page.settle();
    // The map of Asia isn't among the files. As nothing was drawn before, the message takes the
    // place of the map.
    expect(error).toHaveBeenCalledOnce();
    expect(element.querySelector('path')).toBeNull();
    expect(element.textContent).toBe('Couldn’t load the data.');
    // The next map that loads must also remove the message.
    widget.option({ basemap: 'australia' });
    await page.settle();
    expect(element.textContent).not.toContain('Couldn’t load');
    expect(element.querySelectorAll('path')).toHaveLength(1);
    expect(PlxBaseMapManager.getAreaLabels('australia', 'countries').AUS?.[1]).toBe('Australia');
    // Changing the data leaves the rest of the map unchanged.
    widget.option({ pointDataLayers: [{ id: 'a', markers: [{ x: 134, y: -25 }] }] });
    // Going from no layer to one changes the number of layers, which takes a full drawing. The
    // next change keeps layer "a" and only adds a marker, so that one can be drawn as an update.
    await page.settle();
    widget.option({
      pointDataLayers: [
        {
          id: 'a',
          markers: [
            { x: 134, y: -25 },
            { x: 140, y: -25 },
          ],
        },
      ],
    });
    await page.settle();
    expect(element.querySelectorAll('circle')).toHaveLength(2);
    // Taken before the markers are removed. If it's still connected afterwards, the areas haven't
    // been drawn again.
    const [drawn] = element.querySelectorAll('path');
    widget.option({ pointDataLayers: [{ id: 'a', markers: [] }] });
    await page.settle();
    expect(element.querySelectorAll('circle')).toHaveLength(0);
    expect(drawn?.isConnected).toBe(true);
    // Names come from applications, and must not lead to other files.
    const count = fetchMock.mock.calls.length;
    // The name isn't in the list of base maps, so loading is rejected before any URL is built, and
    // the number of requests stays the same.
    widget.option({ basemap: '../../evil' });
    await page.settle();
    expect(fetchMock.mock.calls).toHaveLength(count);
  } finally {
    widget.destroy();
    fetchMock.mockRestore();
    error.mockRestore();
  }
});

/** Serves these files by name, on a page in Swedish. All other requests fail. */
function serveInSwedish(files: ReadonlyMap<string, string>) {
  // Swedish has translated labels, so each layer also requests a file with the suffix "sv".
  vi.spyOn(Config, 'getLocale').mockReturnValue('sv');
  // The map of files is read at each request, so a test can add a file later to let a repeated
  // request succeed.
  return vi.spyOn(globalThis, 'fetch').mockImplementation(async (url) => {
    const file = files.get(String(url).split('/').at(-1) ?? '');
    // The status must not be 404. For labels and cities, that means the file doesn't exist, and an
    // empty record would be used for good. After 503 they count as missing and are requested
    // again.
    return new Response(file ?? '', { status: file ? 200 : 503 });
  });
}

it('draws the map without translated labels if they fail to load, and requests them again at the next change', async () => {
  const files = new Map([
    [
      'kxthematicmap-europe-continent.js',
      'x.push(["europe","continent",{"EU":["EU","Europe"]},{"EU":"M0 0L100 0L100 100Z"},{},{"EU":[[0,0,100,50]]},1,[0,0,100,100]]);',
    ],
  ]);
  const fetchMock = serveInSwedish(files);
  const element = document.createElement('div');
  element.style.height = '200px';
  page.host.append(element);
  const areaLayers = [{ layer: 'continent', labelType: 'long' as const }];
  const widget = createWidget(KxThematicMap, element, { basemap: 'europe', areaLayers });
  try {
    await page.settle();
    // The English name from the map itself is shown as long as the Swedish one is missing.
    expect(element.querySelector('text')?.textContent).toBe('Europe');
    files.set('EuropeContinentBundle_sv.js', 'x.push(["europe","continent",{"EU":["EU","Europa"]}]);');
    // The option itself doesn't matter: any render requests missing labels again. The new label is
    // polled because that render draws first and doesn't wait for it.
    widget.option({ zooming: 'auto' });
    await expect.poll(() => element.querySelector('text')?.textContent).toBe('Europa');
    // Once nothing is missing, further changes must not cause requests.
    const count = fetchMock.mock.calls.length;
    widget.option({ zooming: 'none' });
    await page.settle();
    expect(fetchMock.mock.calls).toHaveLength(count);
  } finally {
    widget.destroy();
    vi.restoreAllMocks();
  }
});

it('draws maps even if their labels and cities fail to load', async () => {
  const files = new Map([
    [
      'kxthematicmap-africa-continent.js',
      'x.push(["africa","continent",{"AF":["AF","Africa"]},{"AF":"M0 0L100 0L100 100Z"},{},{"AF":[[0,0,100,50]]},1,[0,0,100,100]]);',
    ],
  ]);
  const fetchMock = serveInSwedish(files);
  const office = { F1: 'M0 0L100 0L100 100Z' };
  // Registers a map as an application would, without a file. The base map files don't list its
  // name.
  PlxBaseMapManager._UNPROCESSED_MAPS[0].push([
    'office',
    'floors',
    { F1: ['1', 'Floor'] },
    office,
    {},
    { F1: [[0, 0, 100, 50]] },
    1,
    [0, 0, 100, 100],
  ]);
  const element = document.createElement('div');
  element.style.height = '200px';
  page.host.append(element);
  const markersAt = (...locations: readonly string[]) => [
    { id: 'a', markers: locations.map((location) => ({ location })) },
  ];
  // "F1" is an area, "kitchen" is neither an area nor a known city. It's left out of the drawing,
  // and as the application registered this map, no file with cities is requested.
  const widget = createWidget(KxThematicMap, element, {
    basemap: 'office',
    areaLayers: [{ layer: 'floors', labelType: 'long' as const }],
    pointDataLayers: markersAt('F1', 'kitchen'),
  });
  const countDrawn = () => [element.querySelectorAll('path').length, element.querySelectorAll('circle').length];
  try {
    await page.settle();
    expect(element.querySelector('text')?.textContent).toBe('Floor');
    expect(countDrawn()).toEqual([1, 1]);
    expect(fetchMock).not.toHaveBeenCalled();
    widget.option({ basemap: 'africa', areaLayers: [{ layer: 'continent' }], pointDataLayers: markersAt('AF') });
    await expect.poll(countDrawn).toEqual([1, 1]);
    // "AF" is an area of the loaded layer, so the separate file with cities isn't needed.
    expect(fetchMock.mock.calls.filter(([url]) => String(url).includes('cities'))).toEqual([]);
    // "tunis" isn't an area, so it could be a city. The request fails with 503, and the map must
    // keep its one area and one marker.
    widget.option({ pointDataLayers: markersAt('AF', 'tunis') });
    await expect.poll(() => fetchMock.mock.calls.some(([url]) => String(url).includes('cities'))).toBe(true);
    await page.settle();
    expect(countDrawn()).toEqual([1, 1]);
    files.set(
      'kxthematicmap-africa-cities.js',
      'x.push(["africa","cities",{"tunis":[null,"Tunis"]},{"tunis":[50,10]},null,null,4,[0,0,100,100]]);',
    );
    // Again any change will do. The repeated request now finds the cities, and the second marker
    // appears.
    widget.option({ zooming: 'auto' });
    await expect.poll(countDrawn).toEqual([1, 2]);
  } finally {
    widget.destroy();
    vi.restoreAllMocks();
  }
});
