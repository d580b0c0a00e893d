import type { PanZoomCanvas, TouchedElements } from '../../panzoom/index.ts';
import type { Id, Peer } from '../../plx/component/contract.ts';
import type { BaseEvent } from '../../plx/input/baseEvent.ts';
import type { EventManager } from '../../plx/input/eventManager.ts';
import type { Context } from '../../plx/scene/context.ts';
import type { DiagramOptions } from '../diagramOptions.ts';

/** The diagram as its nodes and links see it. */
export interface DiagramView {
  readonly touchedElements: TouchedElements;
  getCtx(): Context;
  getOptions(): DiagramOptions;
  getEventManager(): EventManager | undefined;
  getPanZoomCanvas(): PanZoomCanvas | undefined;
  isSelectionSupported(): boolean;
  /** Opens a container, or closes it. */
  toggle(id: Id): void;
  /** Where a key leads from a node or link. */
  getNextNavigable(from: Peer, event: BaseEvent): Peer | undefined;
}
