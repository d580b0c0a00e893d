/*
 * Compares panning a map that has 800 pins with panning the same map without pins. createMap
 * builds one map for each side and waits until it is drawn, and both maps stay in the document for
 * all runs. pan then sends one drag gesture to a map and forces layout after each move.
 */
import type { MapMarker, SpatialMapElement } from 'app/kestrix-composites/kx-vkm/spatial-map/index.ts';
import { Context } from 'kxs/kxcontext';
import { SimulatedPhone } from 'platform/simulated';
import { startCore } from 'vkcore';
import { measure } from './harness.ts';
import 'app/kestrix-composites/kx-vkm/spatial-map/index.ts';
import 'app/theme/index.css';

const count = 800;
const steps = 60;

startCore(await new SimulatedPhone().start());
// Without a canvas, the map uses the simple renderer. It draws synchronously, so that each step is measured completely.
HTMLCanvasElement.prototype.getContext = () => null;

const center = { latitude: 52, longitude: -8.5 };
const type = { objectName: 'accounts', objectLabel: 'Account', primaryKeyName: 'Id', iconName: 'building' };
const markers = Array.from({ length: count }, (_, index): MapMarker => {
  // Sines spread the pins in the same way on each run, at most 0.125 degrees from the center.
  // Index 1 gives about 0.105 north and 0.125 east, so its pin is at 52.105, -8.375.
  const [north, east] = [Math.sin(index) / 8, Math.sin(index * 1.618) / 8];
  return { ...type, primaryKeyValue: index, coordinates: [52 + north, -8.5 + east] };
});

async function createMap(hasPins: boolean): Promise<SpatialMapElement> {
  const host = document.createElement('main');
  host.dataset.kxBindingProvider = 'none';
  const map = document.createElement('kx-vkm-spatial-map');
  Object.assign(map, { center, zoomLevel: 10 });
  map.style.blockSize = '800px';
  host.append(map);
  document.body.append(host);
  await Context.getPageContext().getBusyContext().whenReady();
  if (hasPins) map.addDataset({ name: 'nearby-object-markers', markers });
  // The outlines receive the pointer events of pan, so a map is only usable once they exist.
  while (!map.querySelector('.spatial-map-outlines')) await new Promise(requestAnimationFrame);
  // No pin is visible until the map knows its size.
  while (hasPins && !map.querySelector('.spatial-map-pin:not([hidden])')) {
    await new Promise(requestAnimationFrame);
  }
  return map;
}

/** Pans the map. Each step reads a position, so that styles and layout are included. */
function pan(map: SpatialMapElement): number {
  // All events share one pointer id, so that they form a single gesture. It moves 3 pixels right
  // and 1 down per step, from 100, 100 to 280, 160 after 60 steps.
  const finger = (name: string, at: number) =>
    new PointerEvent(name, { pointerId: 1, clientX: 100 + 3 * at, clientY: 100 + at, bubbles: true });
  const surface = map.querySelector('.spatial-map-outlines');
  surface?.dispatchEvent(finger('pointerdown', 0));
  let sum = 0;
  for (let step = 1; step <= steps; step++) {
    surface?.dispatchEvent(finger('pointermove', step));
    sum += map.querySelector('.spatial-map-pins')?.getBoundingClientRect().left ?? 0;
  }
  surface?.dispatchEvent(finger('pointerup', steps));
  return sum;
}

const maps = { work: await createMap(true), baseline: await createMap(false) };

measure({
  name: `map/pan a map with ${count} visible pins`,
  goal: 1.5,
  prepare(side) {
    // Undoes the pan of the previous run, because the map is reused. The copy is a new object each
    // time, so it is never identical to the value set before.
    maps[side].center = { ...center };
    return maps[side];
  },
  work: pan,
  baseline: pan,
});
