import { Container } from '../../../plx/scene/container.ts';
import { Line } from '../../../plx/shapes/line.ts';
import { Rect } from '../../../plx/shapes/rect.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { OutputText } from '../../../plx/text/outputText.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import type { TimelineSeries } from '../series/timelineSeries.ts';
import type { Timeline } from '../timeline.ts';
import {
  NAV_BUTTON_WIDTH,
  SERIES_LABEL_PADDING as PADDING,
  SERIES_LABEL_SPACING as SPACING,
} from '../timelineStyles.ts';

interface Box {
  readonly x: number;
  readonly y: number;
  readonly w: number;
  readonly h: number;
}

/**
 * Shows the names of the series, and a message for those without items. The texts stay in place while the user pans.
 */
export class SeriesLabels {
  readonly node: Container;
  readonly #timeline: Timeline;

  constructor(timeline: Timeline) {
    this.#timeline = timeline;
    this.node = new Container(timeline.getCtx());
    this.node.setMouseEnabled(false);
  }

  /** Returns the height of the strip for the labels, which items never scroll under. */
  measureHeight(): number {
    const labels = (this.#timeline.getOptions().series ?? []).flatMap(({ label }) => label || []);
    if (labels.length === 0) return 0;
    return Math.max(...labels.map((label) => this.#createText(label).getDimensions().h)) + 2 * PADDING;
  }

  clear(): void {
    this.node.removeChildren();
  }

  /** The boxes are the positions of the series on the canvas. */
  render(series: readonly TimelineSeries[], boxes: readonly Box[]): void {
    this.clear();
    const records = this.#timeline.getOptions().series ?? [];
    for (const [index, oneSeries] of series.entries()) {
      const [box, record] = [boxes[index], records[index]];
      if (!box || !record) continue;
      if (record.label) this.#addLabel(record.label, index, box, oneSeries.getStyle()?.fill);
      if (oneSeries.getOrderedItems().length === 0) this.#addEmptyText(record.emptyText, index, box);
    }
  }

  /** `color` is the background color of the series, if it has its own. */
  #addLabel(label: string, index: number, { x, y, w, h }: Box, color: unknown): void {
    const text = this.#createText(label, `sl_s${index}`);
    const { w: textWidth, h: height } = text.getDimensions();
    const width = Math.min(textWidth, w - 2 * SPACING);
    if (width <= 0) return;
    // The label is at the side away from the axis: the second series of a horizontal timeline is below it.
    const isBelow = index === 1 && !this.#timeline.isVertical();
    const top = isBelow ? y + h : y - height - 2 * PADDING;
    // In a timeline with pages, the label also covers the neighboring pages.
    const neighborWidth = this.#timeline.isDiscreteNavigationMode() ? NAV_BUTTON_WIDTH : 0;
    const [from, length] = [x - neighborWidth, w + 2 * neighborWidth];
    const context = this.#timeline.getCtx();
    const background = new Rect(context, from, top, length, height + 2 * PADDING, `slb_s${index}`);
    background.setClassName('kx-timeline-series-label-ground');
    background.setStyle(typeof color === 'string' ? { fill: color } : undefined);
    this.node.addChild(background);
    const edge = Math.round(isBelow ? y + h : y) + 0.5;
    const line = new Line(context, from, edge, from + length, edge);
    line.setClassName('kx-timeline-series-label-line');
    this.node.addChild(line);
    text.setX(this.#timeline.isRTL() ? x + w - width - SPACING : x + SPACING).setY(top + PADDING);
    TextUtils.fitText(text, width + 1, Number.POSITIVE_INFINITY, this.node);
  }

  #createText(label: string, id?: string): OutputText {
    const text = new OutputText(this.#timeline.getCtx(), label, 0, 0, id);
    text.setCSSStyle(new CSSStyle(this.#timeline.getOptions().styleDefaults?.series?.labelStyle));
    text.setClassName('kx-timeline-series-label');
    return text;
  }

  #addEmptyText(emptyText: string | undefined, index: number, { x, y, w, h }: Box): void {
    const { translations, _statusMessageStyle: style } = this.#timeline.getOptions();
    const text = new OutputText(this.#timeline.getCtx(), emptyText ?? translations?.labelNoData, 0, 0, `et_s${index}`);
    text.setCSSStyle(style);
    text.setClassName('kx-timeline-no-data-message');
    text.alignCenter();
    text.alignMiddle();
    text.setX(x + w / 2).setY(y + h / 2);
    text.setAriaProperty('hidden', undefined);
    TextUtils.fitText(text, w - 2 * SPACING, h, this.node);
  }
}
