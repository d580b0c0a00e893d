import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import { type GroupSpan, idOf } from './groupLevels.ts';
import type { LabelSpace } from './labelSpace.ts';
import { getLabelGap, keepInside, skipUntilFree } from './spacing.ts';
import { allowsWrapping, type LabelLevel, type TickLabel, wrap } from './tickLabels.ts';

const MAX_LINE_WRAP = 3;
/**
 * Minimum width of a group for a horizontal label, in pixels. In narrower groups, labels have no space side by side.
 */
const ROTATE_THRESHOLD = 12;
/** Maximum length of a label, as a share of the axis length. */
const MAX_LABEL_SHARE = 0.4;

export interface PlacedGroup {
  readonly span: GroupSpan;
  /** Center along the axis, in pixels. */
  readonly coord: number;
  /** Size along the axis, in pixels. */
  readonly width: number;
  readonly style: CSSStyle | undefined;
  readonly isDrillable: boolean;
}

export interface GroupLabelRules extends Pick<LabelSpace, 'measure' | 'depth'> {
  readonly isHorizontal: boolean;
  /** True if the axis is a circle. */
  readonly isCircular: boolean;
  readonly mayRotate: boolean;
  /** Range along the axis that labels can extend to. */
  readonly reach: readonly [from: number, to: number];
  /** Level 0 is the outermost. */
  readonly level: number;
  readonly isOnlyLevel: boolean;
}

interface Fit {
  readonly isRotated: boolean;
  readonly maxLines: number;
  /** Number of labels to skip after each visible one. */
  readonly skip: number;
}

/**
 * Lays out the labels of a level so that they are readable: side by side, wrapped, rotated, or only some of them. All
 * labels get the same layout, so the one that is hardest to place decides.
 */
export function layOutGroups(groups: readonly PlacedGroup[], rules: GroupLabelRules): LabelLevel {
  const { measure, depth, isHorizontal, level, isOnlyLevel, reach } = rules;
  const fit = findFit(groups, rules);
  const style = groups[0]?.style;
  const gap = getLabelGap(measure, true, style);
  const isParallelToAxis = isHorizontal && !fit.isRotated;
  const labels = removeOverlaps(groups, fit, rules).map((group): TickLabel => {
    const { span, isDrillable, width } = group;
    const { label: text, start, positions, record } = span;
    const canUseSkippedSpace = isParallelToAxis && isOnlyLevel && fit.skip > 0;
    return {
      text,
      coord: canUseSkippedSpace ? keepInside(group.coord, getFreeLength(group, rules), ...reach) : group.coord,
      maxLength: canUseSkippedSpace ? getFreeLength(group, rules) : isParallelToAxis ? Math.max(0, width - gap) : depth,
      maxLines: fit.maxLines,
      style: group.style,
      group: { id: idOf(span), level, start, positions, isDrillable, datatip: record?.shortDesc },
    };
  });
  return { isRotated: fit.isRotated, labels };
}

const clampLines = (space: number, lineHeight: number) =>
  Math.max(1, Math.min(MAX_LINE_WRAP, Math.floor((space + 0.01) / lineHeight)));

function findFit(groups: readonly PlacedGroup[], rules: GroupLabelRules): Fit {
  const { measure, depth, isHorizontal, isCircular, mayRotate } = rules;
  if (isCircular) return { isRotated: false, maxLines: 1, skip: 0 };
  const style = groups[0]?.style;
  const lineHeight = measure.getLineHeight(style);
  const narrowest = groups.reduce((least, { width }) => Math.min(least, width), Number.POSITIVE_INFINITY);
  const mayWrap = [...new Set(groups.map((group) => group.style))].every(allowsWrapping);
  const countLines = (space: number) => (mayWrap ? clampLines(space, lineHeight) : 1);
  const skipByLineHeight = Math.max(0, Math.ceil((lineHeight + getLabelGap(measure, false, style)) / narrowest) - 1);
  if (!isHorizontal) return { isRotated: false, maxLines: countLines(narrowest), skip: skipByLineHeight };

  const maxLines = countLines(depth);
  const gap = getLabelGap(measure, true, style);
  const isWide = narrowest >= ROTATE_THRESHOLD || !mayRotate;
  const fits = ({ span, width, style }: PlacedGroup) =>
    wrap(span.label, { maxLength: width - gap, maxLines, style }, measure) !== undefined;
  if (isWide && groups.every(fits)) return { isRotated: false, maxLines, skip: 0 };
  const rotatedFit = { isRotated: true, maxLines: countLines(narrowest), skip: skipByLineHeight };
  // In a low chart, or with a large font, a rotated label can be too long for the space below the axis.
  const isTruncated = ({ span, style }: PlacedGroup) =>
    wrap(span.label, { maxLength: depth + 1, maxLines: rotatedFit.maxLines, style }, measure) === undefined;
  const isTruncatedWhenRotated = skipByLineHeight === 0 && rules.isOnlyLevel && mayRotate && groups.some(isTruncated);
  if (mayRotate && (skipByLineHeight === 0 || !rules.isOnlyLevel) && !isTruncatedWhenRotated) return rotatedFit;
  const skip = skipUntilFree(groups, gap, (group) => {
    const length = getFreeLength(group, rules);
    return { length, coord: keepInside(group.coord, length, ...rules.reach) };
  });
  if (isTruncatedWhenRotated) {
    const isComplete = (group: PlacedGroup) =>
      measure.getWidth(group.span.label, group.style) <= getFreeLength(group, rules);
    const isReadable = skip === 1 && removeOverlaps(groups, { ...rotatedFit, skip }, rules).every(isComplete);
    return isReadable ? { isRotated: false, maxLines: 1, skip } : rotatedFit;
  }
  // If labels must be skipped anyway, horizontal ones are better, unless fewer than half as many would fit.
  return mayRotate && skip > 2 * skipByLineHeight + 1 ? rotatedFit : { isRotated: false, maxLines: 1, skip };
}

/**
 * Returns the length of a label that can use the space of skipped ones. It's limited to a share of the axis, so that at
 * least two labels fit.
 */
function getFreeLength({ span, style }: PlacedGroup, { measure, reach }: GroupLabelRules): number {
  return Math.min(measure.getWidth(span.label, style), (reach[1] - reach[0]) * MAX_LABEL_SHARE);
}

function removeOverlaps(groups: readonly PlacedGroup[], { skip, isRotated }: Fit, rules: GroupLabelRules) {
  const { isHorizontal, isOnlyLevel, measure } = rules;
  if (skip === 0) return groups;
  // Counts from the first group overall, so that the same labels stay visible while the user pans.
  if (isOnlyLevel) return groups.filter(({ span }) => span.start % (skip + 1) === 0);
  // Labels of nested groups are truncated to the width of their own group, so they don't overlap.
  if (isHorizontal && !isRotated) return groups;
  let lastCoord: number | undefined;
  return groups.filter(({ coord, style }) => {
    if (lastCoord !== undefined && Math.abs(coord - lastCoord) < measure.getLineHeight(style)) return false;
    lastCoord = coord;
    return true;
  });
}
