/*
 * Creates, places and updates the scrollbars of a gantt. The gantt keeps the bars, so `render` can
 * reuse them, while the container here only shows those that are turned on. `showViewport` moves
 * the bars to the visible range, and has no effect on a bar until `render` has created it. Sizes
 * come from the styles, so `getNeededSpace` works before there are any bars.
 */
import { SimpleScrollbar } from '../../../plx/controls/simpleScrollbar.ts';
import { Container } from '../../../plx/scene/container.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import type { Gantt } from '../gantt.ts';
import type { GanttViewport } from '../layout/dataLayoutManager.ts';

type Direction = 'time' | 'content';

/** The scrollbars of a gantt: one below the rows for the time, and one next to the rows for their positions. */
export class GanttScrollbars {
  readonly canvas: Container;
  readonly #gantt: Gantt;

  constructor(gantt: Gantt) {
    this.#gantt = gantt;
    this.canvas = new Container(gantt.getCtx(), 'g', 'sbCanvas');
  }

  /** Returns the space that the scrollbars need. */
  getNeededSpace(): { readonly bottom: number; readonly side: number } {
    const gantt = this.#gantt;
    // One padding separates the bar from the outer edge, see `render`, and the other two remain on
    // its inner side. With a padding of 2 and a thickness of 10, the bar needs 16.
    const padding = 3 * gantt.getScrollbarPadding();
    return {
      bottom: gantt.isTimeDirScrollbarOn() ? padding + this.#getThickness('time') : 0,
      side: gantt.isContentDirScrollbarOn() ? padding + this.#getThickness('content') : 0,
    };
  }

  render(): void {
    const gantt = this.#gantt;
    const [length, height, start] = [gantt.getCanvasLength(), gantt.getDatabodyHeight(), gantt.getDatabodyStart()];
    const top = gantt.getStartYOffset() + start;
    const padding = gantt.getScrollbarPadding();
    // Also takes away a bar that has been turned off since the last call.
    this.canvas.removeChildren();
    if (gantt.isTimeDirScrollbarOn()) {
      const bar = gantt.getTimeDirScrollbar() ?? this.#createScrollbar();
      gantt.setTimeDirScrollbar(bar);
      const range = {
        min: gantt.getStartTime(),
        max: gantt.getEndTime(),
        isHorizontal: true,
        isReversed: gantt.isRTL(),
      };
      bar.setTranslate(gantt.getStartXOffset(), gantt.getHeight() - padding - this.#getThickness('time'));
      this.canvas.addChild(bar);
      bar.render({ ...range, ...this.#getColors('time') }, length, this.#getThickness('time'));
    }
    if (gantt.isContentDirScrollbarOn()) {
      const bar = gantt.getContentDirScrollbar() ?? this.#createScrollbar();
      gantt.setContentDirScrollbar(bar);
      const contentHeight = gantt.getDataLayoutManager().getContentHeight();
      // The range is in terms of the vertical translation of the rows, which decreases as the user
      // scrolls down, hence `isReversed`. With a start of 50, a content height of 900 and a
      // databody height of 400, it goes from -850 to 50. The first rows are then visible at -350
      // to 50, and the last ones at -850 to -450. If the content is shorter than the databody, the
      // range is exactly the visible part.
      const range = { min: start - Math.max(contentHeight, height), max: start, isReversed: true };
      const thickness = this.#getThickness('content');
      bar.setTranslate(gantt.isRTL() ? padding : gantt.getWidth() - padding - thickness, top);
      this.canvas.addChild(bar);
      bar.render({ ...range, ...this.#getColors('content') }, thickness, height);
    }
  }

  showViewport({ viewStartTime, viewEndTime }: GanttViewport, translateY: number): void {
    const gantt = this.#gantt;
    gantt.getTimeDirScrollbar()?.setViewportRange(viewStartTime, viewEndTime);
    // Uses the same coordinates as the range in `render`, so the two have to change together.
    gantt.getContentDirScrollbar()?.setViewportRange(translateY - gantt.getDatabodyHeight(), translateY);
  }

  #createScrollbar(): SimpleScrollbar {
    const gantt = this.#gantt;
    // Events of both bars go to the gantt, which gets the bar as their source.
    return new SimpleScrollbar(gantt.getCtx(), (event, source) => gantt.HandleEvent(event, source));
  }

  #getStyle(direction: Direction): CSSStyle {
    return direction === 'time' ? this.#gantt.getTimeDirScrollbarStyle() : this.#gantt.getContentDirScrollbarStyle();
  }

  /**
   * The thickness is measured across the bar: the height for the horizontal one and the width for
   * the vertical one. A style without a usable number gives 0.
   */
  #getThickness(direction: Direction): number {
    const style = this.#getStyle(direction);
    return CSSStyle.toNumber(direction === 'time' ? style.getHeight() : style.getWidth()) ?? 0;
  }

  #getColors(direction: Direction) {
    const style = this.#getStyle(direction);
    return {
      color: style.getStyle(CSSStyle.COLOR),
      backgroundColor: style.getStyle(CSSStyle.BACKGROUND_COLOR),
    };
  }
}
