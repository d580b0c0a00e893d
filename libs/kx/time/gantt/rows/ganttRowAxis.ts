/*
 * Draws the column of row labels with its background and divider, and determines its width.
 * `measure` stores the width that `getWidth` and `render` use, so it has to run before them. The
 * rows add their own labels through `addLabel`; vertical scrolling only moves the container of the
 * labels.
 */
import { ClipPath } from '../../../plx/scene/clipPath.ts';
import { Container } from '../../../plx/scene/container.ts';
import { Line } from '../../../plx/shapes/line.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import type { Gantt } from '../gantt.ts';
import { getSizeInPixels, ROW_LABEL_PADDING } from '../ganttStyles.ts';
import type { RowLayoutObject } from '../layout/layoutObjects.ts';
import { getStyleClass } from '../styleClasses.ts';
import { GanttRowLabelContent } from './ganttRowLabelContent.ts';

/** Maximum share of the chart's width for the labels, unless the options set one. A phone has no more room. */
const MAX_WIDTH_SHARE = 0.4;

/** The column of labels next to the rows. */
export class GanttRowAxis {
  readonly node: Container;
  readonly #gantt: Gantt;
  readonly #background: Rect;
  readonly #divider: Line;
  /**
   * Carries the clip path and stays in place, while `#labels` moves inside it. Clipping `#labels`
   * itself would move the visible area along with the labels.
   */
  readonly #region: Container;
  readonly #labels: Container;
  #width = 0;

  constructor(gantt: Gantt) {
    const context = gantt.getCtx();
    this.#gantt = gantt;
    this.node = new Container(context);
    this.#background = new Rect(context);
    this.#background.setClassName(getStyleClass('databody'));
    this.#background.setPixelHinting(true);
    this.#divider = new Line(context);
    this.#divider.setClassName(getStyleClass('majorvgridline'));
    this.#divider.setPixelHinting(true);
    this.#region = new Container(context);
    this.#labels = new Container(context);
    this.#region.addChild(this.#labels);
    for (const part of [this.#background, this.#region, this.#divider]) this.node.addChild(part);
  }

  getWidth(): number {
    return this.#width;
  }

  addLabel(label: Container): void {
    this.#labels.addChild(label);
  }

  /** Determines the width that the labels need, within the available room. */
  measure(rows: readonly RowLayoutObject[], availableWidth: number): void {
    const { width = 'max-content', maxWidth = 'none' } = this.#gantt.getOptions().rowAxis ?? {};
    const fitsLabels = width === 'max-content';
    // The default share applies only to a width that follows the labels. An explicit width may
    // take up all of the available room.
    const limit =
      maxWidth === 'none'
        ? (fitsLabels ? MAX_WIDTH_SHARE : 1) * availableWidth
        : getSizeInPixels(maxWidth, availableWidth);
    const neededWidth = fitsLabels
      ? this.#getMaxLabelWidth(rows) + 2 * ROW_LABEL_PADDING
      : getSizeInPixels(width, availableWidth);
    // With 300 pixels available and labels that need 150, the default limit of 120 wins. Rounding
    // up keeps a fraction of a pixel from cutting off the widest label.
    this.#width = Math.ceil(Math.max(0, Math.min(neededWidth, limit, availableWidth)));
  }

  /** Draws the column next to the canvas. */
  render(x: number, y: number, height: number): void {
    const gantt = this.#gantt;
    const [top, width] = [gantt.getDatabodyStart(), this.#width];
    this.node.setTranslate(x, y);
    this.#background.setRect(0, 0, width, height);
    // Starts at the top of the databody, so labels that are scrolled up don't show in the part of
    // the column above it.
    const clip = new ClipPath();
    clip.addRect(0, top, width, gantt.getDatabodyHeight());
    this.#region.setClipPath(clip);
    // The divider is on the side that faces the rows, which is the left one in right-to-left mode.
    // The half pixel keeps a thin line within the column.
    const edge = gantt.isRTL() ? 0.5 : width - 0.5;
    this.#divider.setX1(edge).setX2(edge).setY1(0).setY2(height);
    this.#divider.setVisible(gantt.getCtx().getThemeBehavior() !== 'mirel');
  }

  setTranslateY(y: number): void {
    this.#labels.setTranslateY(y);
  }

  #getMaxLabelWidth(rows: readonly RowLayoutObject[]): number {
    // Starts from 0, so without rows only the padding remains.
    return rows.reduce((widest, row) => Math.max(widest, GanttRowLabelContent.measure(this.#gantt, row)), 0);
  }
}
