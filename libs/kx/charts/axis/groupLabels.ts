import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { LabelRoom } from './labelRoom.ts';
import { getLabelGap } from './spacing.ts';
import { allowsWrapping, type TextMeasure, wrap } from './tickLabels.ts';

const MAX_LINE_WRAP = 3;
/** In pixels. Groups that are narrower have no room for a label beside the next one, whatever it says. */
const ROTATE_THRESHOLD = 12;

export interface GroupLabel {
  readonly text: string;
  /** What the group has along the axis, in pixels. */
  readonly width: number;
  readonly style: CSSStyle | undefined;
}

export interface GroupLabelFit {
  readonly isRotated: boolean;
  readonly maxLines: number;
  /** How many are left out after each one that stays. */
  readonly skip: number;
}

interface GroupLabelRules extends Pick<LabelRoom, 'measure' | 'depth'> {
  readonly isHorizontal: boolean;
  readonly mayRotate: boolean;
}

const clampLines = (room: number, lineHeight: number) =>
  Math.max(1, Math.min(MAX_LINE_WRAP, Math.floor((room + 0.01) / lineHeight)));

/**
 * Finds out how all labels of a level can be read: beside each other, broken into lines, turned, or only some of them. They look alike,
 * so the one that is hardest to place decides for all.
 */
export function fitGroupLabels(labels: readonly GroupLabel[], rules: GroupLabelRules): GroupLabelFit {
  const { measure, depth, isHorizontal, mayRotate } = rules;
  const style = labels[0]?.style;
  const lineHeight = measure.getLineHeight(style);
  const narrowest = Math.min(...labels.map(({ width }) => width));
  const mayWrap = labels.every((label) => allowsWrapping(label.style));
  const linesIn = (room: number) => (mayWrap ? clampLines(room, lineHeight) : 1);
  const skipBelow = Math.max(0, Math.ceil((lineHeight + getLabelGap(measure, false, style)) / narrowest) - 1);
  if (!isHorizontal) return { isRotated: false, maxLines: linesIn(narrowest), skip: skipBelow };

  const maxLines = linesIn(depth);
  const gap = getLabelGap(measure, true, style);
  const fits = ({ text, width, style }: GroupLabel) => wrap(text, { room: width - gap, maxLines, style }, measure);
  if ((narrowest >= ROTATE_THRESHOLD || !mayRotate) && labels.every(fits))
    return { isRotated: false, maxLines, skip: 0 };
  if (mayRotate) return { isRotated: true, maxLines: linesIn(narrowest), skip: skipBelow };
  return { isRotated: false, maxLines: 1, skip: skipWords(labels, gap, measure) };
}

/** Longer labels than there is room for are cut, but only where all others have gone. */
function skipWords(labels: readonly GroupLabel[], gap: number, measure: TextMeasure): number {
  const isFree = (skip: number) =>
    labels.every(
      ({ text, width, style }, index) =>
        index % (skip + 1) !== 0 || measure.getWidth(text, style) + gap <= width * (skip + 1),
    );
  let skip = 0;
  while (skip < labels.length - 1 && !isFree(skip)) skip++;
  return skip;
}
