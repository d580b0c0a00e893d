import type { CSSStyle } from '../../plx/style/cssStyle.ts';
import type { TextMeasure } from './tickLabels.ts';

/** Gaps between labels that are side by side or below each other, as a share of the line height. */
const [BESIDE, BELOW] = [0.4, 0.08];

export function getLabelGap(measure: TextMeasure, isHorizontal: boolean, style?: CSSStyle): number {
  return measure.getLineHeight(style) * (isHorizontal ? BESIDE : BELOW);
}

/**
 * Returns the center at which something of this length stays between the two ends. If it doesn't fit, returns `middle`.
 */
export function keepInside(middle: number, length: number, from: number, to: number): number {
  if (length > to - from) return middle;
  return Math.max(from + length / 2, Math.min(to - length / 2, middle));
}

/** Position of a label along its axis. */
export interface PlaceAlongAxis {
  /** Center of the label. */
  readonly coord: number;
  readonly length: number;
}

/**
 * Returns how many labels to skip after each visible one, so that none overlap. The labels must be in the order of
 * their positions. Measures only labels that may stay visible.
 */
export function skipUntilFree<Label>(
  labels: readonly Label[],
  gap: number,
  getPlace: (label: Label) => PlaceAlongAxis,
): number {
  const places = new Map<number, PlaceAlongAxis>();
  const getPlaceAt = (index: number): PlaceAlongAxis | undefined => {
    const label = labels[index];
    const place = places.get(index) ?? (label === undefined ? undefined : getPlace(label));
    if (place) places.set(index, place);
    return place;
  };
  const isWithoutOverlap = (skip: number) => {
    for (let index = skip + 1; index < labels.length; index += skip + 1) {
      const [previous, place] = [getPlaceAt(index - skip - 1), getPlaceAt(index)];
      if (!previous || !place) return true;
      if (Math.abs(place.coord - previous.coord) < (previous.length + place.length) / 2 + gap) return false;
    }
    return true;
  };
  // An estimate based on the first label saves thousands of measurements if the labels are dense.
  const [first, last] = [getPlaceAt(0), getPlaceAt(labels.length - 1)];
  const span = first && last ? Math.abs(last.coord - first.coord) : 0;
  let skip =
    first && span > 0 ? Math.max(0, Math.ceil(((first.length * 0.5 + gap) * (labels.length - 1)) / span) - 1) : 0;
  while (skip < labels.length && !isWithoutOverlap(skip)) skip++;
  return skip;
}
