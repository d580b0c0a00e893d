/*
 * Turns the title and description of an item into styled lines, and calculates the bubble size
 * that they need together with the image. Line heights depend only on the style, so the
 * constructor measures them once, while widths are measured for each record. Code that draws the
 * texts has to take its lines from `getLines` too, or they won't match the measured size.
 */
import type { Context } from '../../../plx/scene/context.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import type { TimelineItemRecord, TimelineOptions } from '../timelineOptions.ts';
import {
  BUBBLE_PADDING,
  ITEM_CONTENT_SPACING,
  MAX_TEXT_WIDTH,
  MIN_BUBBLE_SIZE,
  THUMBNAIL_SIZE,
} from '../timelineStyles.ts';

export interface TextLine {
  readonly text: string;
  readonly style: CSSStyle;
  readonly className: string;
  readonly height: number;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

/** Styles and sizes of the texts in bubbles, measured once for each rendering. */
export class ItemLooks {
  readonly #context: Context;
  readonly #title: Omit<TextLine, 'text'>;
  readonly #description: Omit<TextLine, 'text'>;

  constructor(context: Context, { styleDefaults }: TimelineOptions) {
    this.#context = context;
    const createLine = (style: CSSStyle, className: string) => ({
      style,
      className,
      height: TextUtils.getTextStringHeight(context, style),
    });
    this.#title = createLine(new CSSStyle(styleDefaults?.item?.titleStyle), 'kx-timeline-item-title');
    this.#description = createLine(new CSSStyle(styleDefaults?.item?.descriptionStyle), 'kx-timeline-item-description');
  }

  /**
   * Empty or missing texts give no line, so they take up no height.
   */
  getLines({ title, description }: TimelineItemRecord): readonly TextLine[] {
    return [
      ...(title ? [{ ...this.#title, text: title }] : []),
      ...(description ? [{ ...this.#description, text: description }] : []),
    ];
  }

  /** Returns the size of a bubble with an image and texts, including padding. */
  measure(record: TimelineItemRecord, maxWidth: number): Size {
    const lines = this.getLines(record);
    const textHeight = lines.reduce((sum, { height }) => sum + height, 0);
    // The gap separates the image from the texts, so an image alone gets none.
    const spacing = lines.length > 0 ? ITEM_CONTENT_SPACING : 0;
    const thumbnail = record.thumbnail ? THUMBNAIL_SIZE : 0;
    const widths = lines.map(({ text, style }) => TextUtils.getTextStringWidth(this.#context, text, style));
    const width = Math.min(MAX_TEXT_WIDTH, Math.max(0, ...widths)) + (thumbnail && thumbnail + spacing);
    const height = Math.max(textHeight, thumbnail);
    return {
      width: Math.min(maxWidth, width + 2 * BUBBLE_PADDING),
      height: Math.max(MIN_BUBBLE_SIZE, height + 2 * BUBBLE_PADDING),
    };
  }
}
