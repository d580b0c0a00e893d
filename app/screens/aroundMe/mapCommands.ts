import { Context } from 'kxs/kxcontext';
import type { SpatialMapElement } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';

type Command = (map: SpatialMapElement) => void;

/**
 * Sends commands to the map of a page. The map is created when its center is first set, and can't run commands until
 * it's ready.
 */
export class MapCommands {
  #pendingCommands: Command[] = [];

  constructor(private readonly findPage: () => HTMLElement | undefined) {}

  /** Undefined until the map is ready. */
  get map(): SpatialMapElement | undefined {
    const map = this.findPage()?.querySelector('kx-vkm-spatial-map');
    return map?.classList.contains('kx-complete') ? map : undefined;
  }

  /** Runs a command when the map is ready. Commands run in the order of the calls. */
  runWhenReady(command: Command): void {
    const [page, map] = [this.findPage(), this.map];
    if (map && this.#pendingCommands.length === 0) command(map);
    else if (page && this.#pendingCommands.push(command) === 1) void this.#runPending(page);
  }

  async #runPending(page: HTMLElement): Promise<void> {
    await Context.getContext(page).getBusyContext().whenReady();
    const commands = this.#pendingCommands;
    this.#pendingCommands = [];
    // If the map was removed in the meantime, its commands are obsolete.
    const { map } = this;
    if (map) for (const command of commands) command(map);
  }
}
