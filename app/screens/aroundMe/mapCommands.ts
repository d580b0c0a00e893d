import { Context } from 'kxs/kxcontext';
import type { SpatialMapElement } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';

type Order = (map: SpatialMapElement) => void;

/**
 * Sends commands to the map of a page. The map is created with its first center, and can't run commands until it is
 * ready.
 */
export class MapCommands {
  #waiting: Order[] = [];

  constructor(private readonly findPage: () => HTMLElement | undefined) {}

  /** Undefined until the map is ready. */
  get map(): SpatialMapElement | undefined {
    const map = this.findPage()?.querySelector('kx-vkm-spatial-map');
    return map?.classList.contains('kx-complete') ? map : undefined;
  }

  /** Runs a command when the map is ready. Commands run in the order of the calls. */
  runWhenReady(order: Order): void {
    const [page, map] = [this.findPage(), this.map];
    if (map && this.#waiting.length === 0) order(map);
    else if (page && this.#waiting.push(order) === 1) void this.#deliver(page);
  }

  async #deliver(page: HTMLElement): Promise<void> {
    await Context.getContext(page).getBusyContext().whenReady();
    const orders = this.#waiting;
    this.#waiting = [];
    // If the map was removed in the meantime, its commands are obsolete.
    const { map } = this;
    if (map) for (const order of orders) order(map);
  }
}
