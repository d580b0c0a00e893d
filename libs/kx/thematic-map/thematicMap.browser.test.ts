/*
 * Runs a ThematicMap in a drawing of 440 by 240 pixels and checks what it draws, reports and keeps
 * when users, new data or another size change it. Before each test, a new map is added to the
 * stage, and its callback collects events in a shared array. Positions are read from the DOM,
 * while zoom, selection and focus are asked from the map's own objects. Expected pixels follow
 * from the initial fit of the two countries: 20 pixels for each unit, with 20 pixels left free at
 * both sides.
 */
import { putFingerDown } from 'kxs/kxtestpage';
import { ThematicMap } from 'kxs/kxthematicmap-toolkit';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { Agent } from '../ids/kxplx-toolkit.ts';
import { useDrawing } from '../testing/drawing.testing.ts';
import type { ThematicMapOptions } from './mapOptions.ts';

const drawing = useDrawing(440, 240);
let map: ThematicMap;
let events: object[];

/** Creates a square country. The map has two of them side by side, together 20 wide and 10 high. */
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

/**
 * Markers "w" and "e" lie in the centers of countries A and B. Only A has data, so B shows what
 * the map draws by itself. Tests copy these options and replace single properties, so that the
 * object stays the same for the next test.
 */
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

/** Returns the center of a drawn item, in pixels of the map. */
function middleOf(subId: string): readonly [x: number, y: number] {
  // The bounding box includes the effects of zooming and panning, so the result is where users see
  // the item. An item that isn't drawn throws here with its id, instead of failing later with a
  // puzzling position.
  const element = map.getAutomation().getDomElementForSubId(subId);
  if (!element) throw new Error(`${subId} is not drawn`);
  const { x, y, width, height } = element.getBoundingClientRect();
  const origin = drawing.host.getBoundingClientRect();
  return [Math.round(x + width / 2 - origin.x), Math.round(y + height / 2 - origin.y)];
}

const getVisibleTexts = () => [...drawing.host.querySelectorAll('text')].map(({ textContent }) => textContent);

const mouse = (type: string, target: Element, clientX = 0, clientY = 0) =>
  target.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, clientX, clientY, buttons: 1 }));

function press(key: string, keyCode: number, modifiers: KeyboardEventInit = {}): void {
  // The event goes straight to the keyboard input of the context, so no element needs the
  // browser's focus.
  const event = new KeyboardEvent('keydown', { key, keyCode, bubbles: true, cancelable: true, ...modifiers });
  drawing.context.getKeyboardInput().dispatch(event, false);
}

beforeEach(() => {
  // Undoes the change by the test of the long press. It comes before the constructor, so that the
  // map is created for a mouse.
  Agent.setTouchDevice(false);
  events = [];
  // The callback looks up the variable at every event, so a test can assign a new array to forget
  // what was reported before.
  map = new ThematicMap(drawing.context, (event) => void events.push(event));
  drawing.context.getStage().addChild(map);
});

afterEach(() => map.destroy());

it('replaces areas that have data, and draws markers at their coordinates', () => {
  map.render(options, 440, 240);
  // The center of A is 5 units from the left edge: 20 + 5 * 20 = 120. For B it is 20 + 15 * 20 =
  // 320.
  expect(middleOf('areas:area[0]')).toEqual([120, 120]);
  expect([middleOf('places:marker[0]'), middleOf('places:marker[1]')]).toEqual([
    [120, 120],
    [320, 120],
  ]);
  // "A" appears once, so the label of the area with data takes the place of the map's own label
  // instead of covering it.
  expect(getVisibleTexts().toSorted()).toEqual(['A', 'B']);
  // A link to an item that doesn't exist is left out, even if it has coordinates.
  expect(map.getPicture()?.getNavigableLinks()).toHaveLength(1);
  expect(events.at(-1)).toEqual({ type: 'ready' });
});

it.each([
  ['fixed', 8],
  ['zoom', 16],
] as const)(
  'keeps markers at their coordinates when users zoom and drag, with the size for the zoom behavior "%s"',
  (markerZoomBehavior, size) => {
    map.render({ ...options, markerZoomBehavior }, 440, 240);
    const canvas = map.getPanZoomCanvas();
    canvas?.zoomTo(40, 0, 0);
    canvas?.panTo(-100, -50);
    // On the screen y grows downwards, in the map's data upwards. The map is 10 * 40 = 400 pixels
    // high, so with its top at -50 its bottom is at 350, and the marker is 5 * 40 above that, at
    // 150.
    const expected = [5 * 40 - 100, -5 * 40 - 50 + 400];
    canvas?.panTo(-100, 350);
    expect(middleOf('places:marker[0]')).toEqual(expected);
    // Like most steps of a drag, this one doesn't report that the panning has ended.
    canvas?.panTo(-120, 340, undefined, true);
    // The marker has to follow although the panning goes on: 5 * 40 - 120 = 80 and 340 - 5 * 40 =
    // 140.
    expect(middleOf('places:marker[0]')).toEqual([80, 140]);
    const marker = map.getAutomation().getDomElementForSubId('places:marker[0]');
    // The zoom went from 20 to 40, so a marker that zooms with the map doubles its width from 8 to
    // 16, and a fixed one stays at 8.
    expect(Math.round(marker?.getBoundingClientRect().width ?? 0)).toBe(size);
  },
);

it('keeps the view when the data or the size changes, and resets it for another map', () => {
  map.render(options, 440, 240);
  const canvas = map.getPanZoomCanvas();
  canvas?.zoomTo(40, 220, 120);
  map.render({ ...options, pointDataLayers: [] }, 440, 240);
  expect(map.getPanZoomCanvas()?.getZoom()).toBe(40);
  map.render(undefined, 240, 240);
  // The zoom is kept relative to the fit. At a width of 240 the fit is 200 / 20 = 10, and the view
  // was enlarged twice, which gives 20.
  expect(map.getPanZoomCanvas()?.getZoom()).toBe(20);
  map.render({ ...options, mapProvider: { geo: { ...mapProvider.geo } } }, 440, 240);
  map.render({ ...options, mapProvider: { geo: { type: 'x', features: [country('C', 0)] } } }, 440, 240);
  // Country C alone is 10 high and fits at 200 / 10 = 20, so the enlarged view is gone.
  expect(map.getPanZoomCanvas()?.getZoom()).toBe(20);
});

it('resizes bubbles with the map, and keeps the selection', () => {
  const markers = [1, 100].map((value, index) => ({ id: value, x: 5 + 10 * index, y: 5, value }));
  const data = { ...options, pointDataLayers: [{ id: 'places', selectionMode: 'single' as const, markers }] };
  const getRadii = () => [...drawing.host.querySelectorAll('circle')].map((circle) => Number(circle.getAttribute('r')));
  // Starts without any space, as in a container that has no layout yet. The later sizes must still
  // lead to valid radii.
  map.render(data, 0, 0);
  map.render(data, 20, 20);
  expect(getRadii()).toEqual([4, 4]);
  map.selectIn(new Map([['places', [100]]]));
  // Without new options, the map draws the previous ones again. The selection was made after those
  // were passed, so it has to be carried over to the new picture.
  map.render(undefined, 440, 240);
  expect([Math.min(...getRadii()), Math.max(...getRadii())]).toEqual([4, 15]);
  expect(map.getPicture()?.dataLayers.flatMap((layer) => layer.getSelectionHandler()?.getSelectedIds())).toEqual([100]);
});

it('keeps a dragged map under the pointer when new data arrives', () => {
  map.render(options, 440, 240);
  map.getPanZoomCanvas()?.zoomTo(40, 220, 120);
  // Asks for the canvas each time, because rendering during the drag may replace it.
  const canvas = () => map.getPanZoomCanvas();
  const background = canvas()?.getBackgroundPane().getElem() ?? drawing.host;
  const start = canvas()?.getPanX() ?? 0;
  mouse('mousedown', background, 100, 100);
  mouse('mousemove', background, 110, 100);
  map.render({ ...options, pointDataLayers: [{ id: 'places', markers: [{ id: 'n', x: 10, y: 5 }] }] }, 440, 240);
  mouse('mousemove', background, 130, 100);
  // The pointer moved from 100 to 130 in total, so the 10 pixels before the new data must count
  // too. Zooming around the center left x = 10 at 220, and the drag takes it to 250.
  expect([canvas()?.getPanX(), middleOf('places:marker[0]')]).toEqual([start + 30, [250, 120]]);
  expect(drawing.host.querySelectorAll('circle')).toHaveLength(1);
});

it('has a separate selection for each data layer', () => {
  map.render(options, 440, 240);
  const find = (subId: string) => map.getAutomation().getDomElementForSubId(subId) ?? drawing.host;
  for (const subId of ['areas:area[0]', 'places:marker[0]', 'places:marker[1]']) mouse('click', find(subId));
  const selections = events.filter((event) => 'clientId' in event);
  expect(selections).toEqual([
    { type: 'selection', clientId: 'areas', selection: [1] },
    { type: 'selection', clientId: 'places', selection: ['w'] },
    { type: 'selection', clientId: 'places', selection: ['e'] },
  ]);
  // The area was selected as well, but its layer is missing from this selection and loses its own,
  // so one item remains.
  map.selectIn(new Map([['places', ['w']]]));
  expect(
    map
      .getPicture()
      ?.getItems()
      .filter((item) => item.isSelected()),
  ).toHaveLength(1);
});

it('does not animate new data while the user presses a marker, so that the click selects it', () => {
  map.render(options, 440, 240);
  // Looks the marker up for every event, since the update in between may draw a new element for
  // it.
  const findMarker = () => map.getAutomation().getDomElementForSubId('places:marker[0]') ?? drawing.host;
  const point = (type: string) => findMarker().dispatchEvent(new PointerEvent(type, { bubbles: true }));
  point('pointerdown');
  events = [];
  const markers = [{ id: 'w', x: 6, y: 5 }];
  map.updateLayer({ id: 'places', selectionMode: 'single', markers, animationOnDataChange: 'auto' }, false);
  // The event is there as soon as the call returns, so no animation was started. The marker moved
  // from 5 to 6, which would have given it something to animate.
  expect(events).toEqual([{ type: 'ready' }]);
  point('pointerup');
  mouse('click', findMarker());
  expect(events.at(-1)).toEqual({ type: 'selection', clientId: 'places', selection: ['w'] });
});

it('notices a long press during which new data arrive', () => {
  // The map from the setup was created for a mouse, so another one is created after the switch to
  // touch.
  map.destroy();
  Agent.setTouchDevice(true);
  map = new ThematicMap(drawing.context, (event) => void events.push(event));
  drawing.context.getStage().addChild(map);
  const layers = options.pointDataLayers?.map((layer) => ({ ...layer, animationOnDataChange: 'auto' as const }));
  map.render(options, 440, 240);
  // The clock must be replaced before the finger goes down, or the wait for the long press would
  // run in real time.
  vi.useFakeTimers();
  const finger = putFingerDown(map.getAutomation().getDomElementForSubId('places:marker[0]') ?? drawing.host);
  map.render({ ...options, pointDataLayers: layers ?? [] }, 440, 240);
  vi.advanceTimersByTime(500);
  finger.lift();
  vi.useRealTimers();
  expect(events).toContainEqual(expect.objectContaining({ type: 'touchHoldRelease' }));
});

it('moves the keyboard focus between areas, markers and links', () => {
  map.render(options, 440, 240);
  const getFocusedId = () => map.getEventManager().getFocus()?.getId?.();
  const focusedIds = [getFocusedId()];
  press(']', 221);
  focusedIds.push(getFocusedId());
  press('ArrowRight', 39);
  focusedIds.push(getFocusedId());
  press('<', 188, { altKey: true });
  focusedIds.push(getFocusedId());
  press('ArrowLeft', 37);
  focusedIds.push(getFocusedId());
  press('[', 219);
  focusedIds.push(getFocusedId());
  press('[', 219);
  focusedIds.push(getFocusedId());
  // Brackets switch between areas and markers, and arrows move among markers or from a link to its
  // end. The last "[" finds no further group before the areas, so the focus stays on area 1.
  expect(focusedIds).toEqual([1, 'w', 'e', 'l', 'w', 1, 1]);
});

it('shows one area alone, with the items inside it', () => {
  const areaDataLayer = { id: 'areas', areas: [{ id: 1, location: 'A' }], isolatedItem: 1 };
  map.render({ ...options, areaLayers: [{ areaDataLayer }] }, 440, 240);
  expect(
    map
      .getPicture()
      ?.getItems()
      .map((item) => item.getId()),
  ).toEqual([1, 'w']);
  // A alone is 10 units wide and still 20 pixels per unit, so it is centered in the drawing.
  // Marker "e" lies outside it and is left out, and so is the link that needs it.
  expect(middleOf('areas:area[0]')).toEqual([220, 120]);
  map.updateLayer({ id: 'places', markers: [{ id: 'n', x: 15, y: 5 }] }, false);
  expect(map.getPicture()?.getNavigableMarkers()).toEqual([]);
});

it.each([
  ['animates the items that remain', false],
  ['skips the animation for users who prefer reduced motion', true],
])('redraws data without the rest of the map, and %s', async (_, hasReducedMotion) => {
  map.render(options, 440, 240);
  vi.spyOn(drawing.context, 'isOffscreen').mockReturnValue(hasReducedMotion);
  // This element is compared after the update: if it is still in the document, the map itself
  // wasn't drawn again.
  const mapArea = drawing.host.querySelector('path');
  const countTexts = () => getVisibleTexts().length;
  const texts = countTexts();
  const markers = [
    { id: 'w', location: 'A' },
    { id: 'n', x: 10, y: 9 },
  ];
  map.updateLayer({ id: 'places', markers, animationOnDataChange: 'auto' }, false);
  await vi.waitFor(() => expect(events.at(-1)).toEqual({ type: 'ready' }));
  expect(
    map
      .getPicture()
      ?.getNavigableMarkers()
      .map((marker) => marker.getId()),
  ).toEqual(['w', 'n']);
  await vi.waitFor(() => expect(drawing.host.querySelectorAll('circle')).toHaveLength(2));
  expect(mapArea?.isConnected).toBe(true);
  map.updateLayer({ id: 'places', markers: [] }, false);
  expect(countTexts()).toBe(texts);
  // Without data, the map's own area is visible again.
  map.updateLayer({ id: 'areas', areas: [] }, true);
  expect([drawing.host.querySelectorAll('path[fill="#ff0000"]').length, countTexts()]).toEqual([0, texts]);
});

it('outlines the area where the application accepts a dragged item', async () => {
  // The mouse may still be where an earlier test left it, and would outline an area too.
  drawing.host.style.pointerEvents = 'none';
  map.render(options, 440, 240);
  // Outlines ignore the pointer. Other paths may do so too, which is why the counts are compared
  // with the one before the drag.
  const countOutlines = () => drawing.host.querySelectorAll('path[pointer-events=none]').length;
  const drag = (type: string, subId: string) =>
    map
      .getAutomation()
      .getDomElementForSubId(subId)
      ?.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true }));
  const before = countOutlines();
  // Canceling "dragover" is how a page accepts a drop in the browser. The listener is on the host,
  // so the event has to bubble up to it and be cancelable.
  drawing.host.addEventListener('dragover', (event) => event.preventDefault());
  drag('dragover', 'areas:area[0]');
  await expect.poll(countOutlines).toBeGreaterThan(before);
  drag('drop', 'areas:area[0]');
  expect(countOutlines()).toBe(before);
});

it('shows nothing without a map, but reports that it is ready', () => {
  map.render({ basemap: 'atlantis', areaLayers: [] }, 440, 240);
  // An application that waits for this event must not hang because the name of the map is unknown.
  expect([map.getPicture(), events.at(-1)]).toEqual([undefined, { type: 'ready' }]);
});
