import type { Context } from '../../../plx/scene/context.ts';
import { CSSStyle } from '../../../plx/style/cssStyle.ts';
import { TextUtils } from '../../../plx/text/textUtils.ts';
import type { TimelineItemRecord, TimelineOptions } from '../timelineOptions.ts';
import {
  BUBBLE_PADDING,
  ITEM_CONTENT_SPACING,
  LEAST_BUBBLE_SIZE,
  LONGEST_TEXT,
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

/** The texts of bubbles, and what they take. Read once for each render. */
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

  getLines({ title, description }: TimelineItemRecord): readonly TextLine[] {
    return [
      ...(title ? [{ ...this.#title, text: title }] : []),
      ...(description ? [{ ...this.#description, text: description }] : []),
    ];
  }

  /** Of a bubble with a picture and texts, padding included. What is wider than the room for it is cut. */
  measure(record: TimelineItemRecord, room: number): Size {
    const lines = this.getLines(record);
    const textHeight = lines.reduce((sum, { height }) => sum + height, 0);
    const spacing = lines.length > 0 ? ITEM_CONTENT_SPACING : 0;
    const thumbnail = record.thumbnail ? THUMBNAIL_SIZE : 0;
    const widths = lines.map(({ text, style }) => TextUtils.getTextStringWidth(this.#context, text, style));
    const width = Math.min(LONGEST_TEXT, Math.max(0, ...widths)) + (thumbnail && thumbnail + spacing);
    const height = Math.max(textHeight, thumbnail);
    return {
      width: Math.min(room, width + 2 * BUBBLE_PADDING),
      height: Math.max(LEAST_BUBBLE_SIZE, height + 2 * BUBBLE_PADDING),
    };
  }
}
