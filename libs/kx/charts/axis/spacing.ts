import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { TextMeasure } from './tickLabels.ts';

/** What two labels keep free between them, as a part of the height of a line. */
const [BESIDE, BELOW] = [0.4, 0.08];

export function getLabelGap(measure: TextMeasure, isHorizontal: boolean, style?: CSSStyle): number {
  return measure.getLineHeight(style) * (isHorizontal ? BESIDE : BELOW);
}

/** Moves the middle of something so far that it lies between the two ends, if it fits there at all. */
export function keepInside(middle: number, length: number, from: number, to: number): number {
  if (length > to - from) return middle;
  return Math.max(from + length / 2, Math.min(to - length / 2, middle));
}

/**
 * How many labels have to be left out after each one that stays, so that none lies on another. The labels stand with their middles
 * at their places, in one direction.
 */
export function skipUntilFree<Label extends { readonly coord: number }>(
  labels: readonly Label[],
  gap: number,
  lengthOf: (label: Label) => number,
): number {
  const lengths = new Map<Label, number>();
  const getLength = (label: Label) => {
    const length = lengths.get(label) ?? lengthOf(label);
    lengths.set(label, length);
    return length;
  };
  const isFree = (skip: number) => {
    for (let index = skip + 1; index < labels.length; index += skip + 1) {
      const [before, label] = [labels[index - skip - 1], labels[index]];
      if (!before || !label) return true;
      if (Math.abs(label.coord - before.coord) < (getLength(before) + getLength(label)) / 2 + gap) return false;
    }
    return true;
  };
  // A first guess by the first label saves thousands of measurements where labels are dense.
  const [first, last] = [labels[0], labels.at(-1)];
  const span = first && last ? Math.abs(last.coord - first.coord) : 0;
  let skip =
    first && span > 0 ? Math.max(0, Math.ceil(((getLength(first) * 0.5 + gap) * (labels.length - 1)) / span) - 1) : 0;
  while (skip < labels.length && !isFree(skip)) skip++;
  return skip;
}
