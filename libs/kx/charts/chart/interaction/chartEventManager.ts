import type { ComponentEvent } from '../../../plx/component/contract.ts';
import type { Point } from '../../../plx/geom/point.ts';
import { EventManager } from '../../../plx/input/eventManager.ts';
import type { EventCallback } from '../../../plx/input/peerManager.ts';
import type { Displayable } from '../../../plx/scene/displayable.ts';
import type { Chart } from '../chart.ts';

export type DragMode = 'pan' | 'zoom' | 'select' | 'off';

/** What a drag does in the plot area: pan and zoom, or draw a marquee. */
export interface DragHandler {
  processDragStart(point: Point, isAdding: boolean): ComponentEvent | undefined;
  processDragMove(point: Point, isAdding: boolean): ComponentEvent | undefined;
  processDragEnd(point: Point, isAdding: boolean): ComponentEvent | undefined;
  getCursor(point: Point): string;
}

/** Moves the data cursor with the pointer. */
export interface CursorHandler {
  processMove(point: Point, isForced?: boolean): void;
  processEnd(isForced?: boolean): void;
}

interface DragButton extends Displayable {
  setToggled(isToggled: boolean): void;
}

/** What the user does with a chart. */
export class ChartEventManager extends EventManager<Chart> {
  static readonly DRAG_MODE_PAN = 'pan';
  static readonly DRAG_MODE_ZOOM = 'zoom';
  static readonly DRAG_MODE_SELECT = 'select';
  static readonly DRAG_MODE_OFF = 'off';

  selectButton: DragButton | undefined;
  panButton: DragButton | undefined;
  zoomButton: DragButton | undefined;
  readonly #chart: Chart;
  #dragMode: DragMode = 'off';
  #panZoom: DragHandler | undefined;
  #marqueeZoom: DragHandler | undefined;
  #marqueeSelect: DragHandler | undefined;
  #dataCursor: CursorHandler | undefined;

  constructor(chart: Chart, callback: EventCallback) {
    super(chart.getCtx(), callback, chart);
    this.#chart = chart;
  }

  getDragMode(): DragMode {
    return this.#dragMode;
  }

  /** Without a mode the chart begins with the one that its options allow first. */
  setDragMode(mode?: DragMode): void {
    this.#dragMode = mode ?? (this.#panZoom ? 'pan' : this.#marqueeSelect ? 'select' : 'off');
  }

  setPanZoomHandler(handler: DragHandler | undefined): void {
    this.#panZoom = handler;
  }

  setMarqueeZoomHandler(handler: DragHandler | undefined): void {
    this.#marqueeZoom = handler;
  }

  setMarqueeSelectHandler(handler: DragHandler | undefined): void {
    this.#marqueeSelect = handler;
  }

  setDataCursorHandler(handler: CursorHandler | undefined): void {
    this.#dataCursor = handler;
  }

  getDataCursorHandler(): CursorHandler | undefined {
    return this.#dataCursor;
  }

  setDragButtonsVisible(isVisible: boolean): void {
    this.#chart.dragButtons?.setVisible(isVisible);
  }

  onSelectButtonClick(): void {
    this.setDragMode('select');
  }

  onPanButtonClick(): void {
    this.setDragMode('pan');
  }

  onZoomButtonClick(): void {
    this.setDragMode(this.#marqueeZoom ? 'zoom' : 'pan');
  }

  autoToggleZoomButton(): void {}

  hideHoverFeedback(): void {
    this.hideTooltip();
  }
}
