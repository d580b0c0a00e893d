/*
 * Puts a handle for each direction into an element and resizes the element while a handle is
 * pulled. The press fixes the starting box and the limits; each move computes a new box from them
 * with resizeBox, and DraggedBox writes it to the styles. The callbacks get the original and the
 * current geometry.
 */
import { followPointer } from '../../widget/gestures/followPointer.ts';
import { DraggedBox } from './draggedBox.ts';
import { directions, resizeBox, type SizeLimits } from './resizeBox.ts';
import './resizable.css';

interface Position {
  readonly left: number;
  readonly top: number;
}

interface Size {
  readonly width: number;
  readonly height: number;
}

export interface ResizeDetail {
  readonly originalPosition: Position;
  readonly originalSize: Size;
  readonly position: Position;
  readonly size: Size;
}

export interface ResizeOptions {
  /** Called at the start of each drag. */
  readonly getLimits: () => SizeLimits;
  readonly start: (event: Event, detail: ResizeDetail) => void;
  readonly resize: (event: Event, detail: ResizeDetail) => void;
  readonly stop: (event: Event, detail: ResizeDetail) => void;
}

/** Lets the user resize a positioned element at its edges and corners, until the signal is aborted. */
export function makeResizable(element: HTMLElement, options: ResizeOptions, signal: AbortSignal): void {
  for (const direction of directions) {
    const handle = document.createElement('div');
    handle.className = `kx-resizable-handle kx-resizable-${direction}`;
    element.append(handle);
    signal.addEventListener('abort', () => handle.remove());
    // Kept per handle, so a second press is ignored only on the handle that is already being
    // pulled.
    let isDragging = false;
    const startDrag = (press: PointerEvent) => {
      if (isDragging || press.button !== 0) return;
      isDragging = true;
      const box = new DraggedBox(element, press);
      const limits = options.getLimits();
      // Read before the first move, because the getters of the box follow its current geometry.
      const [originalPosition, originalSize] = [box.places.position, box.size];
      const getDetail = () => ({ originalPosition, originalSize, position: box.places.position, size: box.size });
      let lastEvent = press;
      const move = (event: PointerEvent) => {
        lastEvent = event;
        // Starts from box.start each time, as the distance counts from the press. Pulling "w" by
        // 30 turns left 100 and width 200 into 130 and 170, so the right edge stays at 300.
        box.resizeTo(resizeBox(box.start, direction, box.distanceTo(event), limits, box.area));
        options.resize(event, getDetail());
      };
      const end = (event = lastEvent) => {
        isDragging = false;
        options.stop(event, getDetail());
      };
      options.start(press, getDetail());
      followPointer(press, { move, end, holder: handle }, signal);
    };
    handle.addEventListener('pointerdown', startDrag, { signal });
  }
}
