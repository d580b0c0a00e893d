import { getScaleName, type ScaleLabelPosition, type TimeScale, VALID_SCALES } from '../scales.ts';

/** Returns the position of the labels for each scale. Custom scales define their own. */
export function getScaleLabelPositions(
  zoomOrder: readonly TimeScale[],
  isCentered: (name: string) => boolean,
): Readonly<Record<string, ScaleLabelPosition>> {
  const predefined = VALID_SCALES.map((name) => [name, isCentered(name) ? 'center' : 'start'] as const);
  const custom = zoomOrder.flatMap((scale) =>
    typeof scale === 'string'
      ? []
      : [[getScaleName(scale), scale.labelPosition === 'center' ? 'center' : 'start'] as const],
  );
  return Object.fromEntries([...predefined, ...custom]);
}
