import { DraggedBox } from './draggedBox.ts';
import { followDrag } from './followDrag.ts';
import { directions, resizeBox, type SizeLimits } from './resizeBox.ts';
import './resizable.css';

interface Place {
  readonly left: number;
  readonly top: number;
}

interface Size {
  readonly width: number;
  readonly height: number;
}

export interface ResizeDetail {
  readonly originalPosition: Place;
  readonly originalSize: Size;
  readonly position: Place;
  readonly size: Size;
}

export interface ResizeOptions {
  /** Read anew for each drag. */
  readonly getLimits: () => SizeLimits;
  readonly start: (event: Event, detail: ResizeDetail) => void;
  readonly resize: (event: Event, detail: ResizeDetail) => void;
  readonly stop: (event: Event, detail: ResizeDetail) => void;
}

/** Lets the user pull the edges and corners of a positioned element, until the signal. */
export function makeResizable(element: HTMLElement, options: ResizeOptions, signal: AbortSignal): void {
  for (const direction of directions) {
    const handle = document.createElement('div');
    handle.className = `kx-resizable-handle kx-resizable-${direction}`;
    element.append(handle);
    signal.addEventListener('abort', () => handle.remove());
    let begin: { readonly box: DraggedBox; readonly limits: SizeLimits; readonly detail: ResizeDetail } | undefined;
    const detailOf = (box: DraggedBox): ResizeDetail => {
      const { position } = box.places;
      const { size } = box;
      return { originalPosition: position, originalSize: size, ...begin?.detail, position, size };
    };
    followDrag(
      handle,
      {
        start(event) {
          const box = new DraggedBox(element, event);
          begin = { box, limits: options.getLimits(), detail: detailOf(box) };
          options.start(event, begin.detail);
          return true;
        },
        move(event) {
          if (!begin) return;
          const { box, limits } = begin;
          box.resizeTo(resizeBox(box.start, direction, box.pullOf(event), limits, box.area));
          options.resize(event, detailOf(box));
        },
        end(event) {
          if (begin) options.stop(event, detailOf(begin.box));
          begin = undefined;
        },
      },
      signal,
    );
  }
}
