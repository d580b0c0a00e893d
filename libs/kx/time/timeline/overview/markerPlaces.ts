import { stack } from '../layout/stacking.ts';

export interface MarkerExtent {
  /** Position from the start of the strip. */
  readonly at: number;
  readonly scaleX: number;
  readonly scaleY: number;
}

export interface MarkerPlaces {
  /** Size of a marker with a scale of 1. */
  readonly size: number;
  /** Distance of each marker from the edge where stacking starts. */
  readonly offsets: readonly number[];
}

const [LARGEST, SMALLEST, GAP] = [12, 1, 1];

/** Stacks the markers of items that are close to each other, at the largest size that fits. */
export function placeMarkers(markers: readonly MarkerExtent[], stripHeight: number): MarkerPlaces {
  const order = [...markers.keys()].sort((one, other) => (markers[one]?.at ?? 0) - (markers[other]?.at ?? 0));
  const place = (size: number): MarkerPlaces & { readonly extent: number } => {
    const boxes = order.map((index) => {
      const { at = 0, scaleX = 1, scaleY = 1 } = markers[index] ?? {};
      const half = (size * scaleX) / 2;
      return { from: at - half, to: at + half, size: size * scaleY };
    });
    const stacked = stack(boxes, GAP, GAP);
    const offsets: number[] = [];
    for (const [rank, index] of order.entries()) offsets[index] = stacked[rank] ?? GAP;
    const extent = boxes.reduce((largest, box, rank) => Math.max(largest, (stacked[rank] ?? 0) + box.size), 0);
    return { size, offsets, extent };
  };
  // Larger markers need more room, which allows a binary search.
  let [fitting, tooLarge] = [SMALLEST, LARGEST + 1];
  while (tooLarge - fitting > 1) {
    const middle = (fitting + tooLarge) >> 1;
    if (place(middle).extent <= stripHeight) fitting = middle;
    else tooLarge = middle;
  }
  return place(fitting);
}
