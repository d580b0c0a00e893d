import type { Peer } from '../component/contract.ts';
import { Rectangle } from '../geom/rectangle.ts';
import type { Displayable } from '../scene/displayable.ts';
import { ToolkitUtils } from '../scene/toolkitUtils.ts';
import { DragAndDropUtils } from './dragAndDropUtils.ts';
import type { ToolkitMouseEvent } from './mouseEvent.ts';

/** Around the picture of what is dragged, so that strokes and shadows are not cut. */
const MARGIN = 10;

/** Knows the item that was pressed and, while a drag is under way, that it is the one. */
export class DragSource {
  #candidate: Peer | undefined;
  #dragged: Peer | undefined;

  /** The item that a drag may start from. Without one, none is under way any more. */
  setDragCandidate(peer: Peer | undefined): void {
    this.#candidate = peer;
    this.#dragged = undefined;
  }

  getDragObject(): Peer | undefined {
    return this.#dragged;
  }

  startDrag(): void {
    this.#dragged = this.#candidate?.isDragAvailable?.() === false ? undefined : this.#candidate;
  }

  /** Gives the browser a picture of the item alone, where it would take the whole drawing. */
  showDragImage(event: ToolkitMouseEvent<DragEvent>): void {
    const feedback = this.#dragged?.getDragFeedback?.() ?? this.#dragged?.getDisplayables?.() ?? [];
    const nodes: readonly Displayable[] = 'length' in feedback ? feedback : [feedback];
    const image = document.createElement('div');
    Object.assign(image.style, { position: 'absolute', top: '-10000px', width: '1px', height: '1px' });
    const context = nodes[0]?.getCtx();
    let corner = { x: 0, y: 0 };
    if (context) {
      const bounds = DragAndDropUtils.getDragFeedbackBounds(nodes, context.getStage()) ?? new Rectangle();
      const [width, height] = [bounds.w + 2 * MARGIN, bounds.h + 2 * MARGIN];
      const picture = ToolkitUtils._getDragFeedbackSVG(nodes, { bounds, margin: MARGIN });
      picture.setAttribute('width', `${width}`);
      picture.setAttribute('height', `${height}`);
      Object.assign(image.style, { width: `${width}px`, height: `${height}px` });
      image.append(picture);
      const pointer = context.pageToStageCoords(event.pageX, event.pageY);
      corner = { x: pointer.x - bounds.x + MARGIN, y: pointer.y - bounds.y + MARGIN };
    }
    document.body.append(image);
    event.getNativeEvent().dataTransfer?.setDragImage(image, corner.x, corner.y);
    // The browser takes the picture as soon as all have handled the event.
    setTimeout(() => image.remove());
  }
}
