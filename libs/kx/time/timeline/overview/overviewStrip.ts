import type { ComponentEvent, Id } from '../../../plx/component/contract.ts';
import type { OverviewOptions } from '../../../plx/overview/overviewOptions.ts';
import { ClipPath } from '../../../plx/scene/clipPath.ts';
import { Container } from '../../../plx/scene/container.ts';
import type { Timeline } from '../timeline.ts';
import { BORDER_WIDTH } from '../timelineStyles.ts';
import { TimelineOverview } from './timelineOverview.ts';

const HANDLE_SIZE = 16;

const toText = (value: unknown) => (typeof value === 'string' ? value : undefined);

/**
 * Returns the options of the strip. If the timeline has pages, the strip marks the current one, but can't change it.
 */
function getOverviewOptions(timeline: Timeline): OverviewOptions {
  const { _resources: resources = {} } = timeline.getOptions();
  const [min, max] = [timeline.getStartTime(), timeline.getEndTime()];
  const [from, to] = [timeline.getViewportStartTime() ?? min, timeline.getViewportEndTime() ?? max];
  const isVertical = timeline.isVertical();
  const [horizontal, vertical] = [toText(resources.overviewHandleHor), toText(resources.overviewHandleVert)];
  const [currentTime] = timeline.getReferenceDates();
  return {
    ...(isVertical ? { yMin: min, yMax: max, y1: from, y2: to } : { xMin: min, xMax: max, x1: from, x2: to }),
    orientation: isVertical ? 'vertical' : 'horizontal',
    rtl: timeline.isRTL(),
    currentTime,
    animationOnClick: 'off',
    ...(timeline.isDiscreteNavigationMode() && { featuresOff: 'zoom' }),
    ...(horizontal && { _hbc: horizontal, _hs: HANDLE_SIZE }),
    ...(vertical && { _vhbc: vertical, _vhs: HANDLE_SIZE }),
  };
}

type WindowEvent = Extract<ComponentEvent, { type: 'overview' }>;

/** Events that end a movement of the window. */
const FINAL_SUBTYPES: ReadonlySet<string> = new Set(['scrollEnd', 'scrollTime', 'rangeChange']);

/**
 * Contains the overview, below the series or next to them. The timeline follows the overview's window, and the window
 * follows the timeline.
 */
export class OverviewStrip {
  readonly node: Container;
  readonly #timeline: Timeline;
  #overview: TimelineOverview | undefined;

  constructor(timeline: Timeline) {
    this.#timeline = timeline;
    this.node = new Container(timeline.getCtx(), 'g', 'oCanvas');
  }

  /** Whether the user is dragging the window. */
  isDragged(): boolean {
    return this.#overview?.isDragged() ?? false;
  }

  clear(): void {
    this.node.removeChildren();
    const overview = this.#overview;
    this.#overview = undefined;
    overview?.destroy();
  }

  /** Keeps the overview while the user is dragging its window. */
  render(): void {
    const timeline = this.#timeline;
    const size = timeline.getOverviewSize();
    if (size === 0 || !this.isDragged()) this.clear();
    if (size === 0) return;
    const [width, height] = [timeline.getWidth(), timeline.getHeight()];
    const start = BORDER_WIDTH;
    const [x, y, w, h] = timeline.isVertical()
      ? [timeline.isRTL() ? start : width - size - start, timeline.getStartYOffset(), size, timeline.getCanvasLength()]
      : [start, height - size - start, width - 2 * start, size];
    const clip = new ClipPath();
    clip.addRect(x, y, w, h);
    this.node.setClipPath(clip);
    this.node.setTranslate(x, y);
    this.#overview ??= new TimelineOverview(
      timeline.getCtx(),
      (event, source) => timeline.HandleEvent(event, source),
      timeline,
    );
    this.node.addChild(this.#overview);
    this.#overview.render(getOverviewOptions(timeline), w, h);
    this.node.setMouseEnabled(!timeline.isDiscreteNavigationMode());
  }

  showViewport(viewStart: number, viewEnd: number): void {
    if (this.isDragged()) return;
    if (this.#timeline.isVertical()) this.#overview?.setViewportRange(undefined, undefined, viewStart, viewEnd);
    else this.#overview?.setViewportRange(viewStart, viewEnd);
  }

  showSelected(id: Id, isSelected: boolean): void {
    this.#overview?.showState(id, 'kx-selected', isSelected);
  }

  showHighlighted(id: Id, isHighlighted: boolean): void {
    this.#overview?.showState(id, 'kx-hover', isHighlighted);
  }

  /** Shows the times that the user has selected with the window, and reports the new viewport once at the end. */
  handleWindowEvent({ subtype, newX1, newX2, newY1, newY2 }: WindowEvent): void {
    const timeline = this.#timeline;
    const [from, to] = timeline.isVertical() ? [newY1, newY2] : [newX1, newX2];
    const hasTimes = from !== undefined && to !== undefined && to > from;
    const isFinal = FINAL_SUBTYPES.has(subtype);
    // A removed strip still reports the end of its drag. A press without movement changes nothing.
    if (!this.#overview || (!hasTimes && !isFinal)) return;
    if (hasTimes) timeline.showTimes(from, to);
    if (isFinal) timeline.dispatchEvent(timeline.createViewportChangeEvent());
  }
}
