import type { Id } from '../../plx/component/contract.ts';
import type { Context } from '../../plx/scene/context.ts';
import { CSSStyle } from '../../plx/style/cssStyle.ts';
import { breakWords } from '../../plx/text/breakLines.ts';
import { TextUtils } from '../../plx/text/textUtils.ts';
import type { StyleOption } from './axisOptions.ts';

/** The group that a tick label represents. */
export interface LabelledGroup {
  /** For a nested group, the list of IDs on its path. */
  readonly id: Id;
  readonly level: number;
  /** Index of the first leaf in the group. */
  readonly start: number;
  /** Index among the groups of the same parent, preceded by the indexes of its ancestors. */
  readonly positions: readonly number[];
  readonly isDrillable: boolean;
  /** Text of the tooltip. Screen readers announce it instead of the label. */
  readonly datatip?: string | undefined;
}

export interface TickLabel {
  readonly text: string;
  /** Center along the axis, in pixels. An angle on a tangential axis. */
  readonly coord: number;
  /** Maximum length of a line, in pixels. */
  readonly maxLength: number;
  readonly maxLines: number;
  readonly style?: CSSStyle | undefined;
  readonly group?: LabelledGroup;
}

/** A row of labels along the axis, or a column if the axis is vertical. */
export interface LabelLevel {
  readonly isRotated: boolean;
  readonly labels: readonly TickLabel[];
}

/** Measures texts, so that labels can be laid out without a document. */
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

/** Wraps a text between its words, and returns the lines. Undefined if the text would have to be truncated. */
export function wrap(
  text: string,
  { maxLength, maxLines, style }: Pick<TickLabel, 'maxLength' | 'maxLines' | 'style'>,
  measure: TextMeasure,
): readonly string[] | undefined {
  const fits = (line: string) => measure.getWidth(line, style) <= maxLength;
  if (fits(text)) return [text];
  if (maxLines < 2) return undefined;
  const broken = breakWords(text, { fits, minChars: 1, hasRoomFor: (lines) => lines <= maxLines }, false);
  return broken?.isTruncated ? undefined : broken?.lines;
}

/** Returns the space that a level needs across the axis. */
export function getLevelDepth({ labels, isRotated }: LabelLevel, isHorizontal: boolean, measure: TextMeasure): number {
  const depths = labels.map((label) => {
    const lines = wrap(label.text, label, measure);
    if (isHorizontal && !isRotated) return (lines?.length ?? label.maxLines) * measure.getLineHeight(label.style);
    return lines ? Math.max(...lines.map((line) => measure.getWidth(line, label.style))) : label.maxLength;
  });
  return Math.max(0, ...depths);
}
