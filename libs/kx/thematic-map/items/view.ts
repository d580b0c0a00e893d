import type { TouchedElements } from '../../panzoom/index.ts';
import type { Peer } from '../../plx/component/contract.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import type { EventManager } from '../../plx/input/eventManager.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { ThematicMapOptions } from '../mapOptions.ts';

/** Interface of the map for its items. */
export interface MapView {
  readonly touchedElements: TouchedElements;
  getCtx(): Context;
  getOptions(): ThematicMapOptions;
  getEventManager(): EventManager | undefined;
  /** Resolves a color that can be a CSS custom property. */
  resolveColor(color: string): string;
  /** Returns the item to which a key moves the focus. */
  getNextNavigable(from: Peer, event: BaseEvent): Peer | undefined;
}
