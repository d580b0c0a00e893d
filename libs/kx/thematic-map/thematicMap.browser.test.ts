import { ThematicMap } from 'kxs/kxthematicmap-toolkit';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Agent } from '../ids/kxplx-toolkit.ts';
import { useDrawing } from '../testing/drawing.testing.ts';
import type { ThematicMapOptions } from './mapOptions.ts';

const drawing = useDrawing(440, 240);
let map: ThematicMap;
let told: object[];

/** Two countries side by side, 20 wide and 10 high together. */
const country = (id: string, x: number) => ({
  type: 'Feature' as const,
  id,
  properties: { name: `${id}land` },
  geometry: {
    type: 'Polygon',
    coordinates: [
      [
        [x, 0],
        [x + 10, 0],
        [x + 10, 10],
        [x, 10],
      ],
    ],
  },
});
const mapProvider = { geo: { type: 'FeatureCollection', features: [country('A', 0), country('B', 10)] } };

const options: ThematicMapOptions = {
  mapProvider,
  panning: 'auto',
  zooming: 'auto',
  areaLayers: [
    {
      labelDisplay: 'auto',
      areaDataLayer: { id: 'areas', selectionMode: 'multiple', areas: [{ id: 1, location: 'A', color: '#ff0000' }] },
    },
  ],
  pointDataLayers: [
    {
      id: 'places',
      selectionMode: 'single',
      markers: [
        { id: 'w', x: 5, y: 5, shortDesc: 'West' },
        { id: 'e', x: 15, y: 5, shortDesc: 'East' },
      ],
      links: [
        { id: 'l', startLocation: { id: 'w' }, endLocation: { id: 'e' } },
        { id: 'none', startLocation: { id: 'gone', x: 1, y: 1 }, endLocation: { id: 'e' } },
      ],
    },
  ],
};

/** The middle of what is drawn for the item, in pixels of the map. */
function middleOf(subId: string): readonly [x: number, y: number] {
  const element = map.getAutomation().getDomElementForSubId(subId);
  if (!element) throw new Error(`${subId} is not drawn`);
  const { x, y, width, height } = element.getBoundingClientRect();
  const origin = drawing.host.getBoundingClientRect();
  return [Math.round(x + width / 2 - origin.x), Math.round(y + height / 2 - origin.y)];
}

const textsOnShow = () => [...drawing.host.querySelectorAll('text')].map(({ textContent }) => textContent);

const mouse = (type: string, target: Element, clientX = 0, clientY = 0) =>
  target.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, clientX, clientY, buttons: 1 }));

function press(key: string, keyCode: number, modifiers: KeyboardEventInit = {}): void {
  const event = new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true, ...modifiers });
  drawing.context.getKeyboardInput().dispatch(event, false);
}

beforeEach(() => {
  Agent.setTouchDevice(false);
  told = [];
  map = new ThematicMap(drawing.context, (event) => void told.push(event));
  drawing.context.getStage().addChild(map);
});

afterEach(() => map.destroy());

it('draws areas with data in place of the others, and markers at their coordinates', () => {
  map.render(options, 440, 240);
  expect(middleOf('areas:area[0]')).toEqual([120, 120]);
  expect([middleOf('places:marker[0]'), middleOf('places:marker[1]')]).toEqual([
    [120, 120],
    [320, 120],
  ]);
  expect(textsOnShow().toSorted()).toEqual(['A', 'B']);
  // The link to an item that isn't there is left out, wherever it says to be.
  expect(map.getPicture()?.getNavigableLinks()).toHaveLength(1);
  expect(told.at(-1)).toEqual({ type: 'ready' });
});

it.each([
  ['fixed', 8],
  ['zoom', 16],
] as const)('keeps markers in place when users zoom and drag, with the size for "%s"', (markerZoomBehavior, size) => {
  map.render({ ...options, markerZoomBehavior }, 440, 240);
  const canvas = map.getPanZoomCanvas();
  canvas?.zoomTo(40, 0, 0);
  canvas?.panTo(-100, -50);
  const expected = [5 * 40 - 100, -5 * 40 - 50 + 400];
  canvas?.panTo(-100, 350);
  expect(middleOf('places:marker[0]')).toEqual(expected);
  // A step of a drag is quiet until the last one.
  canvas?.panTo(-120, 340, undefined, true);
  expect(middleOf('places:marker[0]')).toEqual([80, 140]);
  const marker = map.getAutomation().getDomElementForSubId('places:marker[0]');
  expect(Math.round(marker?.getBoundingClientRect().width ?? 0)).toBe(size);
});

it('leaves the user where they are when the data or the size change, and begins anew with another map', () => {
  map.render(options, 440, 240);
  const canvas = map.getPanZoomCanvas();
  canvas?.zoomTo(40, 220, 120);
  map.render({ ...options, pointDataLayers: [] }, 440, 240);
  expect(map.getPanZoomCanvas()?.getZoom()).toBe(40);
  map.render(undefined, 240, 240);
  expect(map.getPanZoomCanvas()?.getZoom()).toBe(20);
  map.render({ ...options, mapProvider: { geo: { ...mapProvider.geo } } }, 440, 240);
  map.render({ ...options, mapProvider: { geo: { type: 'x', features: [country('C', 0)] } } }, 440, 240);
  expect(map.getPanZoomCanvas()?.getZoom()).toBe(20);
});

it('leaves the map in the hand of the user while new data come', () => {
  map.render(options, 440, 240);
  map.getPanZoomCanvas()?.zoomTo(40, 220, 120);
  const canvas = () => map.getPanZoomCanvas();
  const ground = canvas()?.getBackgroundPane().getElem() ?? drawing.host;
  const start = canvas()?.getPanX() ?? 0;
  mouse('mousedown', ground, 100, 100);
  mouse('mousemove', ground, 110, 100);
  map.render({ ...options, pointDataLayers: [{ id: 'places', markers: [{ id: 'n', x: 10, y: 5 }] }] }, 440, 240);
  mouse('mousemove', ground, 130, 100);
  expect([canvas()?.getPanX(), middleOf('places:marker[0]')]).toEqual([start + 30, [250, 120]]);
  expect(drawing.host.querySelectorAll('circle')).toHaveLength(1);
});

it('selects in each set of data by itself', () => {
  map.render(options, 440, 240);
  const find = (subId: string) => map.getAutomation().getDomElementForSubId(subId) ?? drawing.host;
  for (const subId of ['areas:area[0]', 'places:marker[0]', 'places:marker[1]']) mouse('click', find(subId));
  const selections = told.filter((event) => 'clientId' in event);
  expect(selections).toEqual([
    { type: 'selection', clientId: 'areas', selection: [1] },
    { type: 'selection', clientId: 'places', selection: ['w'] },
    { type: 'selection', clientId: 'places', selection: ['e'] },
  ]);
  map.selectIn(new Map([['places', ['w']]]));
  expect(
    map
      .getPicture()
      ?.getItems()
      .filter((item) => item.isSelected()),
  ).toHaveLength(1);
});

it('can be walked through by keys', () => {
  map.render(options, 440, 240);
  const at = () => map.getEventManager().getFocus()?.getId?.();
  const places = [at()];
  press(']', 221);
  places.push(at());
  press('ArrowRight', 39);
  places.push(at());
  press('<', 188, { altKey: true });
  places.push(at());
  press('ArrowLeft', 37);
  places.push(at());
  press('[', 219);
  places.push(at());
  press('[', 219);
  places.push(at());
  expect(places).toEqual([1, 'w', 'e', 'l', 'w', 1, 1]);
});

it('shows one area alone with what lies in it', () => {
  const areaDataLayer = { id: 'areas', areas: [{ id: 1, location: 'A' }], isolatedItem: 1 };
  map.render({ ...options, areaLayers: [{ areaDataLayer }] }, 440, 240);
  expect(
    map
      .getPicture()
      ?.getItems()
      .map((item) => item.getId()),
  ).toEqual([1, 'w']);
  expect(middleOf('areas:area[0]')).toEqual([220, 120]);
  map.updateLayer({ id: 'places', markers: [{ id: 'n', x: 15, y: 5 }] }, false);
  expect(map.getPicture()?.getNavigableMarkers()).toEqual([]);
});

it.each([
  ['moves what is still there', false],
  ['shows them at once to users who want no motion', true],
])('draws other data without the rest, and %s', async (_, isStill) => {
  map.render(options, 440, 240);
  vi.spyOn(drawing.context, 'isOffscreen').mockReturnValue(isStill);
  const base = drawing.host.querySelector('path');
  const countTexts = () => textsOnShow().length;
  const texts = countTexts();
  const markers = [
    { id: 'w', location: 'A' },
    { id: 'n', x: 10, y: 9 },
  ];
  map.updateLayer({ id: 'places', markers, animationOnDataChange: 'auto' }, false);
  await vi.waitFor(() => expect(told.at(-1)).toEqual({ type: 'ready' }));
  expect(
    map
      .getPicture()
      ?.getNavigableMarkers()
      .map((marker) => marker.getId()),
  ).toEqual(['w', 'n']);
  await vi.waitFor(() => expect(drawing.host.querySelectorAll('circle')).toHaveLength(2));
  expect(base?.isConnected).toBe(true);
  map.updateLayer({ id: 'places', markers: [] }, false);
  expect(countTexts()).toBe(texts);
  // Without data, the area is the map's own again.
  map.updateLayer({ id: 'areas', areas: [] }, true);
  expect([drawing.host.querySelectorAll('path[fill="#ff0000"]').length, countTexts()]).toEqual([0, texts]);
});

it('outlines the area on which the page takes what is dragged', async () => {
  // The mouse of an earlier test may rest there, and would outline an area too.
  drawing.host.style.pointerEvents = 'none';
  map.render(options, 440, 240);
  const outline = () => drawing.host.querySelectorAll('path[pointer-events=none]').length;
  const drag = (type: string, subId: string) =>
    map
      .getAutomation()
      .getDomElementForSubId(subId)
      ?.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true }));
  const before = outline();
  drawing.host.addEventListener('dragover', (event) => event.preventDefault());
  drag('dragover', 'areas:area[0]');
  await expect.poll(outline).toBeGreaterThan(before);
  drag('drop', 'areas:area[0]');
  expect(outline()).toBe(before);
});

it('shows nothing, and is ready, without a map', () => {
  map.render({ basemap: 'atlantis', areaLayers: [] }, 440, 240);
  expect([map.getPicture(), told.at(-1)]).toEqual([undefined, { type: 'ready' }]);
});
