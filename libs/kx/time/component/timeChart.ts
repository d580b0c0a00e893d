import { BaseComponent } from '../../plx/component/baseComponent.ts';
import type { Rectangle } from '../../plx/geom/rectangle.ts';
import type { ToolkitMouseEvent } from '../../plx/input/pointer/mouseEvent.ts';
import type { Container } from '../../plx/scene/container.ts';
import type { TimeAxes } from '../axis/timeAxes.ts';
import type { TimeAxis } from '../axis/timeAxis.ts';
import { completeDnd, type DndNames, type DragChange } from '../interaction/dnd.ts';
import type { TimeComponentOptions, TimeProperties } from '../timeOptions.ts';
import { TimeComponent } from './timeComponent.ts';
import type { TimeComponentEventManager } from './timeComponentEventManager.ts';
import type { WheelStep } from './wheelStep.ts';

/**
 * Type of change: new data ("refresh"), another length of the content ("scale"), or only another visible part
 * ("translate").
 */
export type ViewportChangeKind = 'refresh' | 'scale' | 'translate';

/**
 * Base class of gantts and timelines, with axes, items that users can drag in time, and a message when there's nothing
 * to show.
 */
export abstract class TimeChart<
  Options extends TimeComponentOptions,
  Properties extends TimeProperties,
> extends TimeComponent<Options, Properties> {
  protected abstract override EventManager: TimeComponentEventManager & { readonly names: DndNames };
  protected abstract readonly axes: TimeAxes<Options>;
  protected abstract readonly liveRegionId: string;
  /** False while only a message explains why there's nothing to show. */
  protected isChartShown = false;
  #emptyText: Container | undefined;

  /** Whether the options allow users to change items this way. */
  abstract isAbleTo(change: DragChange): boolean;
  /**
   * Draws items that have come into view. Unless the view has only moved, also redraws everything along the time axis.
   */
  protected abstract showView(kind: ViewportChangeKind): void;

  isDndEnabled(): boolean {
    return this.isAbleTo('move') || this.isAbleTo('resize');
  }

  override getTimeAxis(): TimeAxis {
    return this.axes.minor;
  }

  getMajorAxis(): TimeAxis | undefined {
    return this.axes.major;
  }

  override SetOptions(options?: Options): void {
    super.SetOptions(options);
    if (!options) return;
    const merged: TimeComponentOptions = this.Options;
    merged.dnd = completeDnd(merged.dnd, this.EventManager.names, {
      move: this.isAbleTo('move'),
      resize: this.isAbleTo('resize'),
    });
  }

  /** Applies new options, or only a new size. Subclasses draw afterwards. */
  override render(options?: Options, width = this.Width, height = this.Height): void {
    if (!options) {
      [this.Width, this.Height] = [width, height];
      return;
    }
    super.render(options, width, height);
    if (this.isDndEnabled()) this.renderAriaLiveRegion(this.liveRegionId + this.getCtx().getStage().getId());
    else this.removeAriaLiveRegion();
  }

  /** Whether the axes can show the range and the visible part of it. */
  override hasValidOptions(): boolean {
    const [start, end, from, to] = [this._start, this._end, this._viewStartTime, this._viewEndTime];
    if (!this.axes.areValid() || end <= start) return false;
    if (from !== undefined && (from < start || from >= end)) return false;
    if (to !== undefined && (to <= start || to > end)) return false;
    return from === undefined || to === undefined || to > from;
  }

  override handleZoomWheel(length: number, time?: number, position?: number, shouldReport = false): void {
    if (!this.isZoomingEnabled() || !this.isDrawn()) return;
    const limited = this.limitContentLength(length);
    const isZoomingIn = this.getContentLength() <= limited;
    super.handleZoomWheel(limited, time, position);
    this.axes.fitScaleToLength(limited, isZoomingIn);
    this.showView('scale');
    if (shouldReport) this.dispatchEvent(this.createViewportChangeEvent());
  }

  override HandleMouseWheel(event: ToolkitMouseEvent): WheelStep | undefined {
    const step = super.HandleMouseWheel(event);
    if (step) this.zoomByWheel(event, step);
    return step;
  }

  /** Zooms around the time under the pointer. */
  protected zoomByWheel({ pageX, pageY }: ToolkitMouseEvent, { zoom }: WheelStep): void {
    const { x, y } = this.getCtx().pageToStageCoords(pageX, pageY);
    if (!zoom || !this.getGraphicalAreaBounds().containsPoint(x, y)) return;
    this.handleZoomWheel(this.getContentLength() * zoom.zoomWheelDelta, zoom.zoomTime, zoom.zoomCompLoc, true);
  }

  protected override isDrawn(): boolean {
    return this.isChartShown;
  }

  protected override _applyParsedProperties(properties: Properties): void {
    super._applyParsedProperties(properties);
    this._viewStartTime = properties.viewStart;
    this._viewEndTime = properties.viewEnd;
  }

  /** Determines the room for the time axis and, for new options, the length of the content. */
  protected measureTime(areOptionsNew: boolean): void {
    this.applyStyleValues();
    // If the user or the application has chosen the visible times, the axes keep their scales after a resize.
    if (areOptionsNew || this.resetFittedView()) {
      this.setContentLength(this.axes.setOptions(this.Options, this._canvasLength));
    }
  }

  /** Returns the visible times as ISO texts. */
  protected getViewTexts(): readonly [from: string, to: string] {
    const { viewStart, viewEnd } = this.getViewport();
    return [new Date(viewStart).toISOString(), new Date(viewEnd).toISOString()];
  }

  protected removeEmptyText(): void {
    this.#emptyText?.removeFromParent();
    this.#emptyText = undefined;
  }

  /** Shows a text instead of everything that was drawn. */
  protected showEmptyText(text: string | undefined, bounds: Rectangle, className: string): void {
    this.clearComponent();
    if (!this._canvas) return;
    const { _statusMessageStyle: style } = this.Options;
    this.#emptyText = BaseComponent.renderEmptyText(this._canvas, text ?? '', bounds, this.EventManager, style);
    this.#emptyText.setClassName(className);
  }
}
