export interface BandSide {
  readonly length: number;
  readonly isVisible: boolean;
}

/**
 * Returns the dash pattern for the border of a band with only some visible sides. The sides must be in the order of the
 * stroke.
 */
export function getBorderDashes(sides: readonly BandSide[]): string {
  const runs = [0];
  let isDrawing = true;
  for (const { length, isVisible } of sides) {
    if (isVisible !== isDrawing) runs.push(0);
    isDrawing = isVisible;
    runs[runs.length - 1] = (runs.at(-1) ?? 0) + length;
  }
  return runs.join(',');
}
