import type { Id } from '../../plx/component/contract.ts';
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { breakWords } from '../../plx/text/breakLines.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import type { StyleOption } from './axisOptions.ts';

/** What one group of a tick label stands for, where it stands for one. */
export interface LabelledGroup {
  /** The list of the ids on its path for a group within others. */
  readonly id: Id;
  readonly level: number;
  /** The index of its first leaf. */
  readonly start: number;
  /** Its place among the groups of the same parent, after the places of those in which it lies. */
  readonly positions: readonly number[];
  readonly isDrillable: boolean;
  readonly datatip?: string | undefined;
}

export interface TickLabel {
  readonly text: string;
  /** The place of its middle along the axis, in pixels. An angle on a tangential axis. */
  readonly coord: number;
  /** How long a line of it may be. */
  readonly room: number;
  readonly maxLines: number;
  readonly style?: CSSStyle | undefined;
  readonly group?: LabelledGroup;
}

/** A row of labels along the axis; a column where the axis stands upright. */
export interface LabelLevel {
  readonly isRotated: boolean;
  readonly labels: readonly TickLabel[];
}

/** Lets labels be laid out without a page. */
export interface TextMeasure {
  getWidth(text: string, style?: CSSStyle): number;
  getLineHeight(style?: CSSStyle): number;
}

export const measureIn = (context: Context): TextMeasure => ({
  getWidth: (text, style) => TextUtils.getTextStringWidth(context, text, style),
  getLineHeight: (style) => TextUtils.getTextStringHeight(context, style),
});

export function toStyle(style: StyleOption | undefined): CSSStyle | undefined {
  return style === undefined || style instanceof CSSStyle ? style : new CSSStyle(style);
}

export const allowsWrapping = (style: CSSStyle | undefined) => style?.getStyle(CSSStyle.WHITE_SPACE) !== 'nowrap';

/** The lines into which a text breaks between its words. Undefined where it would have to be cut. */
export function wrap(
  text: string,
  { room, maxLines, style }: Pick<TickLabel, 'room' | 'maxLines' | 'style'>,
  measure: TextMeasure,
): readonly string[] | undefined {
  const fits = (line: string) => measure.getWidth(line, style) <= room;
  if (fits(text)) return [text];
  if (maxLines < 2) return undefined;
  const broken = breakWords(text, { fits, minChars: 1, hasRoomFor: (lines) => lines <= maxLines }, false);
  return broken?.isTruncated ? undefined : broken?.lines;
}

/** The room that a level needs across the axis. */
export function getLevelDepth({ labels, isRotated }: LabelLevel, isHorizontal: boolean, measure: TextMeasure): number {
  const depths = labels.map((label) => {
    const lines = wrap(label.text, label, measure);
    if (isHorizontal && !isRotated) return (lines?.length ?? label.maxLines) * measure.getLineHeight(label.style);
    return lines ? Math.max(...lines.map((line) => measure.getWidth(line, label.style))) : label.room;
  });
  return Math.max(0, ...depths);
}
