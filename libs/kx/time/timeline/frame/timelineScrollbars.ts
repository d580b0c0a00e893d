/*
 * Creates, places and updates the scrollbars of a timeline. The timeline itself holds the bars, so
 * they outlive a render, while the container here is emptied and filled again. Rendering sets the
 * full range of each bar; showViewport then sets the visible part, so it has an effect only on
 * bars that a render has already created.
 */
import { SimpleScrollbar } from '../../../plx/controls/simpleScrollbar.ts';
import { Container } from '../../../plx/scene/container.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import type { Timeline } from '../timeline.ts';

/** A scrollbar along the time axis, and one next to each series for items that don't fit. */
export class TimelineScrollbars {
  readonly node: Container;
  readonly #timeline: Timeline;

  constructor(timeline: Timeline) {
    this.#timeline = timeline;
    this.node = new Container(timeline.getCtx(), 'g', 'sbCanvas');
  }

  /** Whether there are scrollbars on the right (on the left in right-to-left pages). */
  hasBarAtSide(): boolean {
    const timeline = this.#timeline;
    // The bar for time runs parallel to the time axis, so it is at the side if the timeline is
    // vertical and below if it is horizontal. The bars for content are the other way round.
    return timeline.isVertical() ? timeline.isTimeDirScrollbarOn() : timeline.isContentDirScrollbarOn();
  }

  hasBarBelow(): boolean {
    const timeline = this.#timeline;
    return timeline.isVertical() ? timeline.isContentDirScrollbarOn() : timeline.isTimeDirScrollbarOn();
  }

  render(): void {
    const timeline = this.#timeline;
    // Detaches bars that are no longer needed; those still in use are added again by #place.
    this.node.removeChildren();
    const [left, top, length] = [timeline.getStartXOffset(), timeline.getStartYOffset(), timeline.getCanvasLength()];
    const isVertical = timeline.isVertical();
    if (timeline.isTimeDirScrollbarOn()) {
      // Reusing the bar that the timeline holds avoids replacing it on each render.
      const bar = timeline.getTimeDirScrollbar() ?? this.#create();
      timeline.setTimeDirScrollbar(bar);
      const range = {
        min: timeline.getStartTime(),
        max: timeline.getEndTime(),
        isReversed: !isVertical && timeline.isRTL(),
      };
      this.#place(bar, isVertical, isVertical ? top : left, length, range);
    }
    if (!timeline.isContentDirScrollbarOn()) return;
    for (const [index, series] of timeline.getSeries().entries()) {
      const bar = timeline.getContentDirScrollbar(index) ?? this.#create();
      timeline.setContentDirScrollbar(bar, index);
      const { x, y, w, h } = timeline.getSeriesBox(index);
      // The range is the extent of the items in pixels, not a time. A series before the axis gets
      // a reversed bar, so its minimum is at the opposite end from that of a series after the
      // axis.
      const range = { min: 0, max: series.getExtent(), isReversed: !timeline.isAfterAxis(index) };
      this.#place(bar, !isVertical, isVertical ? x : y, isVertical ? w : h, range);
    }
  }

  showViewport(viewStart: number, viewEnd: number): void {
    const timeline = this.#timeline;
    if (timeline.isTimeDirScrollbarOn()) timeline.getTimeDirScrollbar()?.setViewportRange(viewStart, viewEnd);
    if (!timeline.isContentDirScrollbarOn()) return;
    for (const [index, series] of timeline.getSeries().entries()) {
      const scroll = series.getScroll();
      const bar = timeline.getContentDirScrollbar(index);
      // A scroll of 50 in a band of 200 shows 50 to 250. The full range is passed again because
      // the extent may differ from the one at the last render.
      bar?.setViewportRange(scroll, scroll + series.getBand().size, 0, series.getExtent());
    }
  }

  #create(): SimpleScrollbar {
    const timeline = this.#timeline;
    return new SimpleScrollbar(timeline.getCtx(), (event, source) => timeline.HandleEvent(event, source));
  }

  #place(
    bar: SimpleScrollbar,
    isVerticalBar: boolean,
    at: number,
    length: number,
    range: { readonly min: number; readonly max: number; readonly isReversed: boolean },
  ): void {
    const timeline = this.#timeline;
    // Bars in both directions take thickness and colors from this one style. Its height is the
    // thickness, even for a vertical bar, and counts as 0 if it can't be read as a number.
    const style = timeline.getTimeDirScrollbarStyle();
    const thickness = CSSStyle.toNumber(style.getHeight()) ?? 0;
    const padding = timeline.getScrollbarPadding();
    // With a width of 800, a padding of 3 and a thickness of 10, the bar is at 787, or at 3 in
    // right-to-left pages.
    const right = timeline.isRTL() ? padding : timeline.getWidth() - padding - thickness;
    if (isVerticalBar) bar.setTranslate(right, at);
    else bar.setTranslate(at, timeline.getHeight() - padding - thickness);
    this.node.addChild(bar);
    const [width, height] = isVerticalBar ? [thickness, length] : [length, thickness];
    const color = style.getStyle(CSSStyle.COLOR);
    const backgroundColor = style.getStyle(CSSStyle.BACKGROUND_COLOR);
    bar.render({ ...range, isHorizontal: !isVerticalBar, color, backgroundColor }, width, height);
  }
}
