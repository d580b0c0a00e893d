import { ToolkitMouseEvent } from '../../../plx/input/pointer/mouseEvent.ts';
import type { ChartEventManager } from './chartEventManager.ts';

const PRIMARY_BUTTON = 0;

/** Pans the chart by mouse, and draws its marquees. */
export class ChartMouseDrag {
  /** While the mouse drags. It is followed all over the page. */
  #following: AbortController | undefined;
  /** The browser makes a click of the end of a drag as well, which would clear what a marquee has selected. */
  #hasDragged = false;

  constructor(private readonly manager: ChartEventManager) {}

  get isUnderWay(): boolean {
    return this.#following !== undefined;
  }

  /** Returns whether a drag has begun, which is then to be followed. */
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

  follow(): void {
    this.stop();
    this.#following = new AbortController();
    const { signal } = this.#following;
    const end = (native: MouseEvent) => {
      this.stop();
      this.end(new ToolkitMouseEvent(native));
    };
    const move = (native: MouseEvent) => {
      // The button has come up where the page couldn't hear of it.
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

  /** The mouse is followed no more. What it was doing is for the caller to end. */
  stop(): void {
    this.#following?.abort();
    this.#following = undefined;
  }

  /** For a marquee that was taken away under the pointer. The button is still down. */
  cancel(): void {
    this.stop();
    this.#hasDragged = true;
  }

  /** Whether a click is only the end of a drag. Asked once for each. */
  takeClick(): boolean {
    const hasDragged = this.#hasDragged;
    this.#hasDragged = false;
    return hasDragged;
  }
}
