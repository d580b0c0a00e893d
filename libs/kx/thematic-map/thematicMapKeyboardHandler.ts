import { PanZoomCanvasKeyboardHandler } from '../panzoom/index.ts';
import type { Peer } from '../plx/component/contract.ts';
import { EventManager } from '../plx/input/eventManager.ts';
import { ToolkitKeyboardEvent } from '../plx/input/keyboard/keyboardEvent.ts';
import { ThematicMapDataItem } from './items/dataItem.ts';
import { findOtherKind, isAngleBracket, isBracket } from './navigation.ts';
import type { ThematicMap } from './thematicMap.ts';
import type { ThematicMapEventManager } from './thematicMapEventManager.ts';

/**
 * Arrow keys move between areas, or between markers. Brackets move from areas to markers and links, and back. Alt with
 * "<" or ">" moves from a marker to its links.
 */
export class ThematicMapKeyboardHandler extends PanZoomCanvasKeyboardHandler<ThematicMap, ThematicMapEventManager> {
  #linkMarker: ThematicMapDataItem | undefined;

  /** Returns the marker from which the focus moved to a link. Undefined after a bracket key. */
  getLinkMarker(): ThematicMapDataItem | undefined {
    return this.#linkMarker;
  }

  override isNavigationEvent(event: ToolkitKeyboardEvent): boolean {
    const { keyCode, altKey } = event;
    return isBracket(keyCode) || (altKey && isAngleBracket(keyCode)) || super.isNavigationEvent(event);
  }

  override isSelectionEvent(event: ToolkitKeyboardEvent): boolean {
    return this.isNavigationEvent(event) && !event.ctrlKey;
  }

  override isMultiSelectEvent({ keyCode, ctrlKey }: ToolkitKeyboardEvent): boolean {
    return keyCode === ToolkitKeyboardEvent.SPACE && ctrlKey;
  }

  override processKeyDown(event: ToolkitKeyboardEvent): Peer | undefined {
    const focus = this.eventManager.getFocus();
    const picture = this.component.getPicture();
    if (!focus || !picture || !isBracket(event.keyCode)) {
      const movesToLinks = event.altKey && isAngleBracket(event.keyCode);
      if (movesToLinks && focus instanceof ThematicMapDataItem) this.#linkMarker = focus;
      return super.processKeyDown(event);
    }
    this.#linkMarker = undefined;
    EventManager.consumeEvent(event);
    const next = findOtherKind(focus, event, picture);
    if (next !== focus) this.component.ensureObjInViewport(event, next);
    return next;
  }
}
