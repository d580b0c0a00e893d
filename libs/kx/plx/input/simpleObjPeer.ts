/*
 * Holds the tooltip, datatip, color and extra parameters that the constructor receives, and hands
 * them out on request. It has no `isSelectable`, so a selection handler treats a click on it like
 * one outside all items.
 */
import type { Peer } from '../component/contract.ts';
import type { TooltipContent } from '../overlay/htmlTooltipManager.ts';

type Datatip = TooltipContent | (() => TooltipContent | undefined);

/** Peer of a node that only has a tooltip. */
export class SimpleObjPeer<Params = unknown> implements Peer {
  readonly #tooltip: TooltipContent | undefined;
  readonly #datatip: Datatip | undefined;
  readonly #color: string | (() => string | undefined) | undefined;
  readonly #params: Params | undefined;

  constructor(
    tooltip?: TooltipContent,
    datatip?: Datatip,
    datatipColor?: string | (() => string | undefined),
    params?: Params,
  ) {
    this.#tooltip = tooltip;
    this.#datatip = datatip;
    this.#color = datatipColor;
    this.#params = params;
  }

  getTooltip(): TooltipContent | undefined {
    return this.#tooltip;
  }

  getDatatip(): TooltipContent | undefined {
    // A function runs again at each request, so the content can follow current data, and it may
    // return undefined.
    return typeof this.#datatip === 'function' ? this.#datatip() : this.#datatip;
  }

  getDatatipColor(): string | undefined {
    return typeof this.#color === 'function' ? this.#color() : this.#color;
  }

  getParams(): Params | undefined {
    return this.#params;
  }
}
