import { ToolkitMouseEvent } from '../../../plx/input/pointer/mouseEvent.ts';
import type { ChartEventManager } from './chartEventManager.ts';

const PRIMARY_BUTTON = 0;

/** Handles panning and marquees by mouse. */
export class ChartMouseDrag {
  /** Removes the listeners that track a drag on the whole page. Undefined while the mouse isn't dragging. */
  #listenerAbort: AbortController | undefined;
  /** The browser also reports a click at the end of a drag, which would clear the selection of a marquee. */
  #hasDragged = false;

  constructor(private readonly manager: ChartEventManager) {}

  get isDragging(): boolean {
    return this.#listenerAbort !== undefined;
  }

  /** Returns whether a drag has begun. The caller must then call `trackOnPage`. */
  start(event: ToolkitMouseEvent): boolean {
    const { manager } = this;
    this.#hasDragged = false;
    if (event.button !== PRIMARY_BUTTON || manager.GetLogicalObject(event.target)?.isSelectable?.()) return false;
    const point = manager.pointOf(event);
    const handler = manager._getDragHandler(point);
    if (!handler) return false;
    const hasBegun = manager.emit(handler.processDragStart(point, event.ctrlKey));
    manager.chart.setCursor(handler.getCursor(point));
    if (hasBegun) {
      manager.setDragButtonsVisible(false);
      manager.getDataCursorHandler()?.processEnd();
    }
    manager.getCtx().setCurrentKeyboardFocus(manager.chart);
    return hasBegun;
  }

  trackOnPage(): void {
    this.stop();
    this.#listenerAbort = new AbortController();
    const { signal } = this.#listenerAbort;
    const end = (native: MouseEvent) => {
      this.stop();
      this.end(new ToolkitMouseEvent(native));
    };
    const move = (native: MouseEvent) => {
      // The button was released outside of the page.
      if (native.buttons === 0) end(native);
      else this.#move(new ToolkitMouseEvent(native));
    };
    document.addEventListener('mousemove', move, { signal });
    document.addEventListener('mouseup', end, { signal });
  }

  #move(event: ToolkitMouseEvent): void {
    const { manager } = this;
    manager.emit(manager._getDragHandler()?.processDragMove(manager.pointOf(event), event.ctrlKey));
  }

  end(event: ToolkitMouseEvent): void {
    const { manager } = this;
    const point = manager.pointOf(event);
    const handler = manager._getDragHandler();
    this.#hasDragged = manager.emit(handler?.processDragEnd(point, event.ctrlKey));
    if (this.#hasDragged) manager.autoToggleZoomButton();
    if (handler) manager.chart.setCursor(handler.getCursor(point));
    manager.showDragButtonsAt(point);
  }

  /** Stops tracking the mouse. The caller must end the drag. */
  stop(): void {
    this.#listenerAbort?.abort();
    this.#listenerAbort = undefined;
  }

  /** Called when the marquee is removed while the mouse button is still pressed. */
  cancel(): void {
    this.stop();
    this.#hasDragged = true;
  }

  /** Whether a click is only the end of a drag. Resets this, so call it once per click. */
  consumeDragClick(): boolean {
    const hasDragged = this.#hasDragged;
    this.#hasDragged = false;
    return hasDragged;
  }
}
