import type { DragPicture } from '../../../widget/gestures/dragPicture.ts';
import type { Peer } from '../../component/contract.ts';
import { Point } from '../../geom/point.ts';
import type { Displayable } from '../../scene/displayable.ts';
import { ToolkitUtils } from '../../scene/toolkitUtils.ts';
import type { ToolkitMouseEvent } from '../pointer/mouseEvent.ts';
import { DragAndDropUtils } from './dragAndDropUtils.ts';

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

  /** Whether the item that was pressed could still begin a drag. */
  hasCandidate(): boolean {
    return this.#candidate !== undefined;
  }

  /** Gives the browser a picture of the item alone, where it would take the whole drawing. */
  showDragImage(event: ToolkitMouseEvent<DragEvent>): void {
    const { element, corner } = this.createPicture(event);
    Object.assign(element.style, { position: 'absolute', top: '-10000px' });
    document.body.append(element);
    event.getNativeEvent().dataTransfer?.setDragImage(element, corner.x, corner.y);
    // The browser takes the picture as soon as all have handled the event.
    setTimeout(() => element.remove());
  }

  /** Of what is dragged, for a pointer at this place of the page. */
  createPicture({ pageX, pageY }: { readonly pageX: number; readonly pageY: number }): DragPicture {
    const feedback = this.#dragged?.getDragFeedback?.() ?? this.#dragged?.getDisplayables?.() ?? [];
    const nodes: readonly Displayable[] = 'length' in feedback ? feedback : [feedback];
    const element = document.createElement('div');
    const context = nodes[0]?.getCtx();
    const bounds = context && DragAndDropUtils.getDragFeedbackBounds(nodes, context.getStage());
    if (!context || !bounds) {
      Object.assign(element.style, { width: '1px', height: '1px' });
      return { element, corner: new Point(0, 0) };
    }
    const [width, height] = [bounds.w + 2 * MARGIN, bounds.h + 2 * MARGIN];
    const picture = ToolkitUtils._getDragFeedbackSVG(nodes, { bounds, margin: MARGIN });
    picture.setAttribute('width', `${width}`);
    picture.setAttribute('height', `${height}`);
    Object.assign(element.style, { width: `${width}px`, height: `${height}px` });
    element.append(picture);
    const pointer = context.pageToStageCoords(pageX, pageY);
    return { element, corner: new Point(pointer.x - bounds.x + MARGIN, pointer.y - bounds.y + MARGIN) };
  }
}
