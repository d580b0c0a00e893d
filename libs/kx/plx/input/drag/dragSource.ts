import type { DragImage } from '../../../widget/gestures/dragImage.ts';
import type { Peer } from '../../component/contract.ts';
import { Point } from '../../geom/point.ts';
import type { Displayable } from '../../scene/displayable.ts';
import { ToolkitUtils } from '../../scene/toolkitUtils.ts';
import type { ToolkitMouseEvent } from '../pointer/mouseEvent.ts';
import { DragAndDropUtils } from './dragAndDropUtils.ts';

/** Space around the dragged nodes in the drag image, so that strokes and shadows aren't cut off. */
const MARGIN = 10;

/** Stores the peer of the pressed item, and whether the user is dragging it. */
export class DragSource {
  #candidate: Peer | undefined;
  #dragged: Peer | undefined;

  /** Sets the item that a drag may start from, and ends the current drag. */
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

  /** Whether a drag could start from the pressed item. */
  hasCandidate(): boolean {
    return this.#candidate !== undefined;
  }

  /** Gives the browser an image of only the dragged item. By default, it would show the whole drawing. */
  showDragImage(event: ToolkitMouseEvent<DragEvent>): void {
    const { element, pointerOffset } = this.createPicture(event);
    Object.assign(element.style, { position: 'absolute', top: '-10000px' });
    document.body.append(element);
    event.getNativeEvent().dataTransfer?.setDragImage(element, pointerOffset.x, pointerOffset.y);
    // The browser copies the image as soon as all listeners have handled the event.
    setTimeout(() => element.remove());
  }

  /** Creates the drag image for a pointer at this position on the page. */
  createPicture({ pageX, pageY }: { readonly pageX: number; readonly pageY: number }): DragImage {
    const feedback = this.#dragged?.getDragFeedback?.() ?? this.#dragged?.getDisplayables?.() ?? [];
    const nodes: readonly Displayable[] = 'length' in feedback ? feedback : [feedback];
    const element = document.createElement('div');
    const context = nodes[0]?.getCtx();
    const bounds = context && DragAndDropUtils.getDragFeedbackBounds(nodes, context.getStage());
    if (!context || !bounds) {
      Object.assign(element.style, { width: '1px', height: '1px' });
      return { element, pointerOffset: new Point(0, 0) };
    }
    const [width, height] = [bounds.w + 2 * MARGIN, bounds.h + 2 * MARGIN];
    const picture = ToolkitUtils._getDragFeedbackSVG(nodes, { bounds, margin: MARGIN });
    picture.setAttribute('width', `${width}`);
    picture.setAttribute('height', `${height}`);
    Object.assign(element.style, { width: `${width}px`, height: `${height}px` });
    element.append(picture);
    const pointer = context.pageToStageCoords(pageX, pageY);
    return { element, pointerOffset: new Point(pointer.x - bounds.x + MARGIN, pointer.y - bounds.y + MARGIN) };
  }
}
