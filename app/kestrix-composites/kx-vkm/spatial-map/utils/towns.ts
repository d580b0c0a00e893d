import { log } from 'vkcore';
import type { MapPoint } from '../types.ts';
import { PinLayer } from './pinLayer.ts';
import { boundsOf, type MapView, offsetOf, type Pixels } from './projection.ts';
import { findTownFiles, townFolder } from './townCells.ts';

type Town = MapPoint & { readonly name: string; readonly population: number };

/**
 * Lowest zoom level with towns. At lower levels, the outlines of countries are enough, and there would be too many
 * towns to load.
 */
const minTownZoom = 6;
const maxLabels = 30;
/** Room that a name needs, in pixels. */
const labelRoom = { x: 110, y: 32 };

function createLabel({ name }: Town): HTMLElement {
  const label = Object.assign(document.createElement('div'), { className: 'spatial-map-town' });
  label.append(Object.assign(document.createElement('span'), { textContent: name, dir: 'auto' }));
  return label;
}

/** Dots and names of towns, so that users recognize the area even if the map has no streets. */
export class Towns {
  readonly layer = new PinLayer();

  readonly #labels = new Map<Town, HTMLElement>();
  readonly #files = new Set<string>();
  /** The largest come first. */
  #towns: readonly Town[] = [];
  /** Undefined until the map has a size. */
  #show: (() => void) | undefined;

  constructor() {
    this.layer.element.ariaHidden = 'true';
  }

  move(view: MapView, width: number, height: number, isDragged: boolean): void {
    if (!isDragged && width > 0) {
      this.#show = () => {
        this.#label(view, width, height);
        this.layer.move(view, width, height);
      };
      void this.#load(view, width, height);
      this.#label(view, width, height);
    }
    this.layer.move(view, width, height, isDragged);
  }

  async #load(view: MapView, width: number, height: number): Promise<void> {
    if (view.zoom < minTownZoom) return;
    const files = findTownFiles(boundsOf(view, width, height));
    const missingFiles = files.filter((file) => !this.#files.has(file));
    if (missingFiles.length === 0) return;
    for (const file of missingFiles) this.#files.add(file);
    const loaded = await Promise.all(missingFiles.map((file) => this.#read(file)));
    this.#towns = [...this.#towns, ...loaded.flat()].sort((one, other) => other.population - one.population);
    this.#show?.();
  }

  async #read(file: string): Promise<readonly Town[]> {
    try {
      const response = await fetch(`${townFolder}/${file}`);
      // Areas without towns, such as most of the sea, have no file.
      if (response.status === 404) return [];
      if (!response.ok) throw new Error(`The request for towns failed with status ${response.status}`);
      const towns: readonly (readonly [string, number, number, number])[] = await response.json();
      return towns.map(([name, latitude, longitude, population]) => ({ name, latitude, longitude, population }));
    } catch (error) {
      // The next movement of the map tries again.
      this.#files.delete(file);
      log.VKCoreLogger.getLogger().warn('Failed to load the towns of the map: ', error);
      return [];
    }
  }

  /** Labels the largest towns whose names don't overlap. */
  #label(view: MapView, width: number, height: number): void {
    const offsets: Pixels[] = [];
    const chosen = new Set<Town>();
    for (const town of view.zoom < minTownZoom ? [] : this.#towns) {
      if (chosen.size === maxLabels) break;
      const offset = offsetOf(town, view);
      if (Math.abs(offset.x) > width / 2 || Math.abs(offset.y) > height / 2) continue;
      const overlaps = ({ x, y }: Pixels) =>
        Math.abs(x - offset.x) < labelRoom.x && Math.abs(y - offset.y) < labelRoom.y;
      if (offsets.some(overlaps)) continue;
      offsets.push(offset);
      chosen.add(town);
    }
    for (const [town, label] of this.#labels) {
      if (chosen.has(town)) continue;
      this.layer.remove(label);
      this.#labels.delete(town);
    }
    for (const town of chosen) {
      if (this.#labels.has(town)) continue;
      const label = createLabel(town);
      this.#labels.set(town, label);
      this.layer.put(label, town);
    }
  }
}
